import type { ActionHome } from '#model/content/action-home.ts';
import { type Action, GameTypeEventActions } from '#model/content/actions.ts';
import { byPlace } from '#model/content/by-place.ts';
import { inOrder } from '#model/content/element-order.ts';
import { GameTypeProperties, type Property, type PropertyType } from '#model/content/properties.ts';
import { GameTypeEvents, type Trigger } from '#model/content/triggers.ts';
import { Groups } from '#model/places/groups.ts';
import { Games } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { currentPage } from '#ui/navigation.ts';

// The same editor changes the actions of a game type, of a Location and of one of its groups. The page tells which.

/** The group whose own copy of the game a Location's page edits; without one it edits the Location itself. */
export const gameEditModeForGroup = stateKey<string>('gameEditModeForGroup');

const pageId = (): string => currentPage().params._id ?? '';

/** The home of the actions that the page edits. */
export function editedHome(): ActionHome {
  if (currentPage().name.includes('gametype')) return { level: 'gameType' };
  const groupId = clientState.get(gameEditModeForGroup);
  return groupId ? { level: 'group', _id: groupId } : { level: 'location', _id: pageId() };
}

/** The name under which the form of an action keeps unsaved changes: copies have the ids of their originals. */
export const draftName = ({ _id }: { _id: string }, home = editedHome()): string =>
  home.level === 'gameType' ? _id : `${home._id} ${_id}`;

export const newActionOf = (triggerId: string): string => `new action ${triggerId}`;

/** The copies that a Location or a group has; nothing while they are on their way. */
function copied<Name extends 'properties' | 'events' | 'actions'>(home: ActionHome, name: Name) {
  if (home.level === 'gameType') return [];
  const game = home.level === 'group' ? Groups.live.findOne(home._id)?.game : Games.live.findOne(home._id);
  return [...(game?.[name] ?? [])].sort(byPlace);
}

/** The properties of the edited game in their order, of one type if it matters. */
export function getProperties(type?: PropertyType, canBeTaken = false): readonly Property[] {
  const home = editedHome();
  const all =
    home.level === 'gameType'
      ? GameTypeProperties.live.find({ gameTypeId: pageId() }, inOrder)
      : copied(home, 'properties');
  return all.filter(property => (!type || property.propertyType === type) && (!canBeTaken || isOfTeams(property)));
}

/** Whether teams see the property and rank by it: then one team can take it from another. */
const isOfTeams = ({ propertyAppliesTo, propertyDisplayUser, propertyShowHighscore }: Property) =>
  propertyAppliesTo === 'player' && propertyDisplayUser && propertyShowHighscore;

/** The triggers of the edited game in their order. */
export function getEvents(): readonly Trigger[] {
  const home = editedHome();
  return home.level === 'gameType'
    ? GameTypeEvents.live.find({ gameTypeId: pageId() }, inOrder)
    : copied(home, 'events');
}

export const getEventById = (id: string | undefined): Trigger | undefined => getEvents().find(({ _id }) => _id === id);

/** The actions of one trigger of the edited game in their order. */
export function getActions(triggerId: string | undefined, home = editedHome()): readonly Action[] {
  if (!triggerId) return [];
  return home.level === 'gameType'
    ? GameTypeEventActions.live.find({ gameTypeEventId: triggerId }, inOrder)
    : copied(home, 'actions').filter(({ gameTypeEventId }) => gameTypeEventId === triggerId);
}

/** The action before this one in its trigger's chain. */
export const getPreviousActionByCurrentId = ({ _id, gameTypeEventId }: Action): Action | undefined =>
  getActions(gameTypeEventId).find(({ nextActions }) => nextActions.default === _id);
