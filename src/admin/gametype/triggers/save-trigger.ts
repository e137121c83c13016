import type { FileChoice } from '#admin/ui/drafts.ts';
import { tellUnsorted } from '#admin/ui/sortable-panels.tsx';
import { withBefore } from '#admin/ui/with-before.ts';
import { GameTypeEventActions } from '#model/content/actions.ts';
import { inOrder } from '#model/content/element-order.ts';
import {
  addGameTypeEvent,
  changeGameTypeEventSequence,
  updateGameTypeEvent,
} from '#model/content/trigger-operations.ts';
import { GameTypeEvents, type Trigger } from '#model/content/triggers.ts';
import { insertIcon } from '#model/office/icon-operations.ts';
import { pin } from '#model/office/icons.ts';
import { newActionOf } from '../../actions/editing-level.ts';
import { iconId } from '../save-game-type.ts';
import { beginsWithPin, recordOf, type TriggerValues } from './trigger-values.ts';

/** The triggers of a game type in their order; new ones, which have no place yet, stand first. */
export const triggersOf = (gameTypeId: string): readonly Trigger[] => GameTypeEvents.live.find({ gameTypeId }, inOrder);

/** The trigger that an unsaved form is about: its own, that of one of its actions, or of a new one. */
export function triggerOfDraft(about: string): Trigger | undefined {
  const action = GameTypeEventActions.live.findOne(about);
  return GameTypeEvents.live.findOne(action?.gameTypeEventId ?? about.replace(newActionOf(''), ''));
}

/** Numbers the triggers in this order. One that fires when players place another stays behind that one. */
export const updateSorting = (ids: readonly string[]): Promise<unknown> => changeGameTypeEventSequence([...ids], true);

/**
 * Stores what the form holds, a new icon first. A new trigger comes to stand at the top of the list; its id is given
 * back.
 */
export async function saveTrigger(
  gameTypeId: string,
  trigger: Trigger | undefined,
  values: TriggerValues,
  before: TriggerValues,
  icon: FileChoice,
  languages: readonly string[],
): Promise<string | undefined> {
  const isWithPin = beginsWithPin(trigger, values) && !icon;
  const eventIconId = isWithPin
    ? await insertIcon({ ...pin, size: [...pin.size], gameTypeIds: [gameTypeId] })
    : await iconId(gameTypeId, icon, values.eventIconId);
  const { eventType, ...changes } = recordOf({ ...values, eventIconId }, languages);
  if (trigger) {
    await updateGameTypeEvent(trigger._id, withBefore(changes, recordOf(before, languages)));
    return undefined;
  }
  const _id = await addGameTypeEvent({ ...changes, eventType, gameTypeId });
  updateSorting(triggersOf(gameTypeId).map(({ _id }) => _id)).catch(tellUnsorted);
  return _id;
}
