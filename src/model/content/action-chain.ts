import { serverNow } from '#platform/shared/clock.ts';
import { lockOnServer } from '#platform/shared/server-step.ts';
import { type Action, GameTypeEventActions } from './actions.ts';
import { chainsIn, linked, rearranged, withoutAction } from './linked-order.ts';

/**
 * Changes of a trigger's list of actions. Each holds the trigger until its transaction ends, and leaves one unbroken
 * chain, whatever happens at the same moment. The caller checks the rights.
 */

/** Keeps others from changing the trigger's list until the transaction ends. */
const holdChain = (triggerId: string) => lockOnServer(`trigger ${triggerId}`);

/** The actions of each trigger in their order, which stays until the transaction ends. */
export async function chainsOf(triggerIds: readonly string[]): Promise<Map<string, Action[]>> {
  const owners = [...new Set(triggerIds)].toSorted();
  for (const triggerId of owners) await holdChain(triggerId);
  return chainsIn(await GameTypeEventActions.find({ gameTypeEventId: { in: owners } }));
}

/** The trigger's actions in their order, which stays until the transaction ends. */
export const chainOf = async (triggerId: string): Promise<Action[]> =>
  (await chainsOf([triggerId])).get(triggerId) ?? [];

/** Stores chains from `chainsOf` to which the caller has added actions. */
export async function storeLonger(chains: Iterable<readonly Action[]>, added: ReadonlySet<string>): Promise<void> {
  const fresh: Action[] = [];
  const moved: Action[] = [];
  for (const chain of chains) {
    linked(chain).forEach((action, i) => {
      if (added.has(action._id)) fresh.push(action);
      else if (action !== chain[i]) moved.push(action);
    });
  }
  await place(moved);
  await GameTypeEventActions.insertMany(fresh);
}

/** Puts the trigger's actions in the order of these ids. Strangers are passed over, and what isn't named comes last. */
export async function rearrangeActions(triggerId: string, ids: readonly string[]): Promise<void> {
  await place(rearranged(await chainOf(triggerId), ids), true);
}

export async function removeAction({ _id, gameTypeEventId }: Pick<Action, '_id' | 'gameTypeEventId'>): Promise<void> {
  const chain = await chainOf(gameTypeEventId);
  if (await GameTypeEventActions.remove(_id)) await place(withoutAction(chain, _id), true);
}

/** Removes all actions of a trigger: it may leave in the same transaction. */
export async function removeActionsOf(triggerId: string): Promise<void> {
  await holdChain(triggerId);
  await GameTypeEventActions.remove({ gameTypeEventId: triggerId });
}

/** Stores the places of the actions. A new order counts as a change of each of them, a further action doesn't. */
async function place(chain: readonly Action[], counts = false): Promise<void> {
  const places = new Map(chain.map(({ _id, seq, nextActions }) => [_id, { seq, next: nextActions.default }]));
  await GameTypeEventActions.updateMany({ _id: { in: [...places.keys()] } }, action => {
    const found = places.get(action._id);
    if (!found) return;
    action.seq = found.seq;
    if (action.nextActions?.default !== found.next) action.nextActions = { default: found.next };
    if (!counts) return;
    action.lastUpdated = serverNow();
    action.version += 1;
  });
}
