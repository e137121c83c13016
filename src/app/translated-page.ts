/** What a browser's translation has put in the place of a text. */
const standIns = new WeakMap<Node, ChildNode>();
const known = new WeakSet<Node>();

/** Such an element comes in the step that takes the text away, or in the one before, and then stands beside it. */
function note(changes: readonly MutationRecord[], rewritten: MutationObserver): void {
  for (const { removedNodes, addedNodes, previousSibling, nextSibling } of changes) {
    const text = removedNodes[0];
    if (text?.nodeType !== Node.TEXT_NODE || text.isConnected) continue;
    const found = [...addedNodes, previousSibling, nextSibling].find(
      (node): node is HTMLElement => node?.nodeName === 'FONT' && !known.has(node),
    );
    if (!found) continue;
    known.add(found);
    standIns.set(text, found);
    rewritten.observe(text, { characterData: true });
  }
}

/**
 * A browser that translates a page puts elements of its own in the place of texts. React goes on with the texts: what it
 * writes into them nobody would see, and to remove one, or to put something before it, would fail.
 */
export function followTranslation(): void {
  const rewritten = new MutationObserver(changes => {
    // The browser translates the new text, too.
    for (const { target } of changes) if (!target.isConnected) standIns.get(target)?.replaceWith(target);
  });
  const replaced = new MutationObserver(changes => note(changes, rewritten));
  replaced.observe(document.body, { childList: true, subtree: true });

  const { insertBefore, removeChild } = Node.prototype;
  const shown = (node: Node): Node => {
    if (node.isConnected) return node;
    note(replaced.takeRecords(), rewritten);
    return standIns.get(node) ?? node;
  };
  // Other translations, and what marks words in a page, put an element around the text, which stays.
  const partOf = (parent: Node, node: Node): Node => {
    let part = node;
    while (part.parentNode && part.parentNode !== parent) part = part.parentNode;
    return part;
  };
  Node.prototype.insertBefore = function <T extends Node>(this: Node, node: T, next: Node | null): T {
    const isMoved = next && next.parentNode !== this;
    return insertBefore.call(this, node, isMoved ? partOf(this, shown(next)) : next) as T;
  };
  Node.prototype.removeChild = function <T extends Node>(this: Node, node: T): T {
    const found = node.parentNode === this ? node : shown(node);
    const parent = found.parentNode;
    removeChild.call(this.contains(parent) && parent ? parent : this, found);
    return node;
  };
}
