import { autorun, reaction } from 'mobx';
import { productName } from '#core/i18n/fixed-texts.ts';
import { Groups } from '#model/places/groups.ts';
import { pageClient } from '#platform/client/page.ts';
import { focusHeading } from '#ui/focus-heading.ts';
import { currentPage } from '#ui/navigation.ts';
import { anyText } from '#ui/own-text.ts';
import { thingsWaiting } from '#ui/things-waiting.ts';

/** The element that led to a page, and the page on which it stands. */
interface Opener {
  from: string;
  element: HTMLElement;
  name: string;
}

const writes = 'input, textarea, select, [contenteditable]';

const nameOf = (element: Element) =>
  element.getAttribute('href') ?? element.getAttribute('aria-label') ?? element.textContent ?? '';

/** The heading of the page on top. */
const shownHeading = (): HTMLElement | undefined =>
  [...document.querySelectorAll('h1')].findLast(heading => heading.textContent && !heading.closest('[inert]'));

/** The element itself, or its successor on a page that was drawn anew. */
function found({ element, name }: Opener): HTMLElement | undefined {
  if (element.isConnected && !element.closest('[inert]')) return element;
  return [...document.querySelectorAll<HTMLElement>(element.localName)].find(other => nameOf(other) === name);
}

function gameName(): string {
  const { name, params } = currentPage();
  const { appName = productName } = pageClient().settings;
  const group = /^(play|gameleader)/.test(name) ? Groups.live.findOne(params._id) : undefined;
  return (!name.startsWith('play') && group?.groupName) || anyText(group?.game.gameName) || appName;
}

/**
 * Tells which page has opened, in the window's title and to screen readers: the focus goes to its heading, and back to
 * the opener when the page closes.
 */
export function announcePages(): void {
  const openers = new Map<string, Opener>();
  let title = '';
  let from = currentPage().path;
  let left: { heading?: Element; text?: string | null; opener?: Opener } | undefined;

  const name = () => {
    const parts = [shownHeading()?.textContent, title];
    const count = thingsWaiting.get();
    document.title = (count ? `(${count}) ` : '') + [...new Set(parts.filter(Boolean))].join(' · ');
  };
  const follow = () => {
    name();
    const heading = shownHeading();
    // The page before stays until the next one has loaded.
    if (!left || !heading || (heading === left.heading && heading.textContent === left.text)) return;
    // A dialog keeps the focus until it closes.
    if (document.activeElement?.closest('dialog, [role=dialog]')) return;
    const opener = left.opener && found(left.opener);
    left = undefined;
    // Some pages have a field that is to be written in at once.
    if (document.activeElement?.matches(writes)) return;
    opener?.focus({ preventScroll: true });
    if (opener && document.activeElement === opener) return;
    focusHeading(heading);
  };

  reaction(
    () => currentPage().path,
    path => {
      const closed = openers.get(from);
      openers.delete(from);
      const isBack = closed?.from === path;
      const { activeElement: element } = document;
      if (!isBack && element instanceof HTMLElement && element !== document.body) {
        openers.set(path, { from, element, name: nameOf(element) });
      }
      const heading = shownHeading();
      left = { heading, text: heading?.textContent, opener: isBack ? closed : undefined };
      from = path;
    },
  );
  autorun(() => {
    title = gameName();
    name();
  });
  // People who do something already have found the page: a heading that comes or changes later takes nobody's focus.
  const stay = () => {
    left = undefined;
  };
  for (const deed of ['keydown', 'pointerdown']) window.addEventListener(deed, stay, true);
  new MutationObserver(follow).observe(document.body, { childList: true, subtree: true, characterData: true });
}
