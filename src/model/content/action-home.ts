import type { Draft } from '#platform/shared/documents.ts';
import { stage } from '#platform/shared/server-work.ts';
import { lockGroup } from '../places/group-lock.ts';
import { Games, GameTypeEventActions, Groups } from '../registry.ts';
import type { Action } from './actions.ts';

/** Where an action lives: in its game type, or as the copy of a Location or of a group. */
export type ActionHome = { level: 'gameType' } | { level: 'location'; _id: string } | { level: 'group'; _id: string };

const withId = (id: string) => (action: { _id: string }) => action._id === id;

export async function findAction(home: ActionHome, id: string): Promise<Action | undefined> {
  if (home.level === 'gameType') return GameTypeEventActions.findOne(id);
  if (home.level === 'location') return (await Games.findOne(home._id))?.actions.find(withId(id));
  return (await Groups.findOne(home._id))?.game.actions.find(withId(id));
}

/** Changes the action where it lives, in one update, and gives what the function returned; nothing without an action. */
export async function changeAction<R>(
  home: ActionHome,
  id: string,
  change: (action: Draft<Action>) => R,
): Promise<R | undefined> {
  const inList = (actions: Draft<Action>[]) => {
    const action = actions.find(withId(id));
    return action && change(action);
  };
  if (home.level === 'gameType') return GameTypeEventActions.update(id, change);
  if (home.level === 'location') return Games.update(home._id, ({ actions }) => inList(actions));
  return stage(async () => {
    await lockGroup(home._id);
    return Groups.update(home._id, ({ game }) => inList(game.actions));
  });
}
