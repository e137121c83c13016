import { currentPage } from '#core/navigation.ts';
import { Groups } from '#model/places/groups.ts';
import { Games, type Location } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { tellFailure } from '#ui/kit/dialogs.tsx';

/** The group whose own copy of the game the Location's page edits; without one it edits the Location itself. */
export const gameEditModeForGroup = stateKey<string>('gameEditModeForGroup');

/** Whose game is edited: the id of the Location, or that of the group. */
function editedTarget(): { targetId: string; ofGroup: boolean } {
  const groupId = clientState.get(gameEditModeForGroup);
  return { targetId: groupId ?? currentPage().params._id ?? '', ofGroup: !!groupId };
}

/** Changes the game that is edited, and tells why when that is refused. */
export function changeEdited(change: (targetId: string, ofGroup: boolean) => Promise<unknown>): void {
  const { targetId, ofGroup } = editedTarget();
  change(targetId, ofGroup).catch(tellFailure);
}

type Elements = 'properties' | 'events' | 'actions';
/** Lists of Locations and groups come without what a game consists of: that may still be on its way. */
export type EditedGame = Omit<Location, Elements> & Partial<Pick<Location, Elements>>;

export function editedGame(): EditedGame | undefined {
  const { targetId, ofGroup } = editedTarget();
  return ofGroup ? Groups.live.findOne(targetId)?.game : Games.live.findOne(targetId);
}

/** The triggers of that game, in their order. */
export const editedTriggers = () => [...(editedGame()?.events ?? [])].sort((a, b) => (a.seq ?? 0) - (b.seq ?? 0));
