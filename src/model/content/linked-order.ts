import type { Action } from './actions.ts';

/** The place of an action in its trigger's chain, told by `seq` and by `nextActions`: both have to agree. */
export type Link = Pick<Action, '_id' | 'seq' | 'nextActions'>;

/** The actions of a trigger in their order. Where two have the same place, the older one comes first. */
export const inOrder = <A extends Link & { created?: number }>(actions: readonly A[]): A[] =>
  actions.toSorted((a, b) => a.seq - b.seq || (a.created ?? 0) - (b.created ?? 0) || (a._id < b._id ? -1 : 1));

/** The actions of each trigger in their order. */
export function chainsIn(actions: readonly Action[]): Map<string, Action[]> {
  const chains = new Map<string, Action[]>();
  for (const action of actions) {
    const chain = chains.get(action.gameTypeEventId);
    if (chain) chain.push(action);
    else chains.set(action.gameTypeEventId, [action]);
  }
  return new Map(Array.from(chains, ([triggerId, chain]) => [triggerId, inOrder(chain)]));
}

/**
 * Lets each action lead to the next one of the list. One that does so already is handed back as it is, so that only the
 * others need to be stored.
 */
const joined = <A extends Link>(actions: readonly A[]): A[] =>
  actions.map((action, i) => {
    const next = actions[i + 1]?._id ?? null;
    return action.nextActions?.default === next ? action : { ...action, nextActions: { default: next } };
  });

/** Links the actions in the order of the list, and numbers them. */
export const linked = <A extends Link>(actions: readonly A[]): A[] =>
  joined(actions.map((action, seq) => (action.seq === seq ? action : { ...action, seq })));

/** The chain in the order of these ids: each counts once, strangers are passed over, and what isn't named comes last. */
export function rearranged<A extends Link>(actions: readonly A[], ids: readonly string[]): A[] {
  const places = new Map([...new Set(ids)].map((id, place) => [id, place]));
  const place = ({ _id }: A) => places.get(_id) ?? ids.length;
  return linked(inOrder(actions).toSorted((a, b) => place(a) - place(b)));
}

/**
 * The chain on its way to the order of these ids: so many places have it already. What stood there is now where these came
 * from, so that few actions change.
 */
export function partlyRearranged<A extends Link>(actions: readonly A[], ids: readonly string[], count: number): A[] {
  const first = rearranged(actions, ids).slice(0, count);
  const arrived = new Set(first.map(({ _id }) => _id));
  const free = actions.filter(({ _id, seq }) => arrived.has(_id) && seq >= count).map(({ seq }) => seq);
  let last = Math.max(count, ...actions.map(({ seq }) => seq));
  const others = actions
    .filter(({ _id }) => !arrived.has(_id))
    .map(action => (action.seq >= count ? action : { ...action, seq: free.pop() ?? ++last }));
  return joined([...first, ...inOrder(others)]);
}
