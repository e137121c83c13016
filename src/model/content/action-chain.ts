import { serverNow } from '#platform/shared/clock.ts';
import { lockOnServer, stage } from '#platform/shared/server-work.ts';
import { type Action, GameTypeEventActions } from './actions.ts';
import { chainsIn, linked, partlyRearranged } from './linked-order.ts';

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

/** Actions that are changed at once; others have their turn before the next ones. */
export const actionsAtOnce = 250;

/**
 * Puts the trigger's actions in the order of these ids, in the stages of a call. Strangers are passed over, and what isn't
 * named comes last. The chain is whole after each stage, so one that is broken off does no harm.
 */
export async function rearrangeActions(
  triggerId: string,
  wanted: (chain: readonly Action[]) => readonly string[],
): Promise<void> {
  for (let done = 0, length = 1; done < length; done += actionsAtOnce) {
    length = await stage(async () => {
      const chain = await chainOf(triggerId);
      const next = partlyRearranged(chain, wanted(chain), done + actionsAtOnce);
      await placeChanged(chain, next, new Set(next.slice(done, done + actionsAtOnce)));
      return chain.length;
    });
  }
}

/** Removes actions of a trigger, in the stages of a call. They go to its end first: none of the others ever lacks its next. */
export async function removeActions(triggerId: string, ids: readonly string[]): Promise<void> {
  const leaving = new Set(ids);
  const staying = (chain: readonly Action[]) => chain.filter(({ _id }) => !leaving.has(_id));
  await rearrangeActions(triggerId, chain => [...staying(chain).map(({ _id }) => _id), ...ids]);
  await stage(async () => {
    const chain = await chainOf(triggerId);
    await GameTypeEventActions.remove({ _id: { in: [...ids] } });
    await placeChanged(chain, linked(staying(chain)));
  });
}

/** Removes all actions of a trigger: it may leave in the same transaction. */
export async function removeActionsOf(triggerId: string): Promise<void> {
  await holdChain(triggerId);
  await GameTypeEventActions.remove({ gameTypeEventId: triggerId });
}

/** Stores the actions whose place has changed. For each that counts as a change, but its `version` is that of its settings. */
async function placeChanged(
  before: readonly Action[],
  after: readonly Action[],
  counted: ReadonlySet<Action> = new Set(),
): Promise<void> {
  const present = new Set(before);
  await place(
    after.filter(action => counted.has(action) || !present.has(action)),
    counted,
  );
}

async function place(actions: readonly Action[], counted: ReadonlySet<Action> = new Set()): Promise<void> {
  const places = new Map(actions.map(action => [action._id, action]));
  await GameTypeEventActions.updateMany({ _id: { in: [...places.keys()] } }, action => {
    const found = places.get(action._id);
    if (!found) return;
    const next = found.nextActions.default;
    action.seq = found.seq;
    if (action.nextActions?.default !== next) action.nextActions = { default: next };
    if (!counted.has(found)) return;
    action.lastUpdated = serverNow();
  });
}
