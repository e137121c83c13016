import { byPlace } from '#model/content/by-place.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import { Groups } from '#model/places/groups.ts';
import { Games, type Location } from '#model/places/locations.ts';
import { clientState } from '#platform/client/page.ts';
import { tellFailure } from '#ui/kit/dialogs.tsx';
import { draftName, editedHome } from '../actions/editing-level.ts';
import { activeEvent } from '../gametype/editor-state.ts';

// A Location's page edits the Location, or the copy of its game that one group has.

type Elements = 'properties' | 'events' | 'actions';
/** The game that is edited. Its elements may still be on their way: lists of Locations and groups come without them. */
type EditedGame = Omit<Location, Elements> & Partial<Pick<Location, Elements>>;

export function editedGame(): EditedGame | undefined {
  const home = editedHome();
  if (home.level === 'gameType') return undefined;
  return home.level === 'group' ? Groups.live.findOne(home._id)?.game : Games.live.findOne(home._id);
}

export function editedLanguages(): readonly string[] {
  const home = editedHome();
  const group = home.level === 'group' ? Groups.live.findOne(home._id) : undefined;
  return group?.groupLanguages ?? editedGame()?.gameLanguages ?? [];
}

/** The triggers in their order. */
export const editedTriggers = (): TriggerCopy[] => [...(editedGame()?.events ?? [])].sort(byPlace);

/** The trigger whose texts and actions show. */
export const openTrigger = (): TriggerCopy | undefined =>
  editedGame()?.events?.find(({ _id }) => _id === clientState.get(activeEvent));

/** The name under which the form of a trigger's texts keeps unsaved changes. */
export const textsDraft = (trigger: TriggerCopy): string => `${draftName(trigger)} texts`;

/** Gets the id of the Location or of the group, and which of them it is. */
type Change = (targetId: string, ofGroup: boolean) => Promise<unknown>;

export async function onEdited(change: Change): Promise<void> {
  const home = editedHome();
  if (home.level !== 'gameType') await change(home._id, home.level === 'group');
}

/** Changes the edited game for buttons, which don't wait for the answer: a dialog tells why it was refused. */
export const changeEdited = (change: Change): void => void onEdited(change).catch(tellFailure);
