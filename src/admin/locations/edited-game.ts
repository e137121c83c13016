import { currentPage } from '#core/navigation.ts';
import { Groups } from '#model/places/groups.ts';
import { Games, type Location } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { tellFailure } from '#ui/kit/dialogs.tsx';
import { activeEvent } from '../gametype/editor-state.ts';

/** The group whose own copy of the game the Location's page edits; without one it edits the Location itself. */
export const gameEditModeForGroup = stateKey<string>('gameEditModeForGroup');

/** Whose game is edited: the id of the Location, or that of the group. */
function editedTarget(): { targetId: string; ofGroup: boolean } {
  const groupId = clientState.get(gameEditModeForGroup);
  return { targetId: groupId ?? currentPage().params._id ?? '', ofGroup: !!groupId };
}

type Change = (targetId: string, ofGroup: boolean) => Promise<unknown>;

/** Changes the game that is edited. */
export function onEdited(change: Change): Promise<unknown> {
  const { targetId, ofGroup } = editedTarget();
  return change(targetId, ofGroup);
}

/** The same for a button that waits for nothing: a refusal is told with its reason. */
export const changeEdited = (change: Change): void => void onEdited(change).catch(tellFailure);

type Elements = 'properties' | 'events' | 'actions';
/** Lists of Locations and groups come without what a game consists of: that may still be on its way. */
export type EditedGame = Omit<Location, Elements> & Partial<Pick<Location, Elements>>;

export function editedGame(): EditedGame | undefined {
  const { targetId, ofGroup } = editedTarget();
  return ofGroup ? Groups.live.findOne(targetId)?.game : Games.live.findOne(targetId);
}

/** The triggers of that game, in their order. */
export const editedTriggers = () => [...(editedGame()?.events ?? [])].sort((a, b) => (a.seq ?? 0) - (b.seq ?? 0));

/** The one of which the texts and actions show. */
export const openTrigger = () => editedGame()?.events?.find(({ _id }) => _id === clientState.get(activeEvent));

/** The languages of whoever's game is edited. */
export function editedLanguages(): readonly string[] {
  const { targetId, ofGroup } = editedTarget();
  return (ofGroup ? Groups.live.findOne(targetId)?.groupLanguages : Games.live.findOne(targetId)?.gameLanguages) ?? [];
}
