import type { FileChoice } from '#admin/ui/drafts.ts';
import { typedNumber } from '#admin/ui/typed-number.ts';
import { withBefore } from '#admin/ui/with-before.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { ActionHome } from '#model/content/action-home.ts';
import { rulesOf } from '#model/content/action-kinds.ts';
import {
  addGameTypeEventAction,
  updateGameAction,
  updateGameTypeEventAction,
  updateGroupGameAction,
} from '#model/content/action-operations.ts';
import type { Action, ActionSettings } from '#model/content/actions.ts';
import { quizChangesOf } from '#model/content/quiz-changes.ts';
import type { Trigger } from '#model/content/triggers.ts';
import { currentPage } from '#ui/navigation.ts';
import { iconId } from '../gametype/save-game-type.ts';
import { type ActionValues, settingsOf } from './action-values.ts';
import { getProperties } from './editing-level.ts';
import { concernsOneTeam, targetsToSave } from './targets.ts';

/** What a save needs to know beside the form. */
interface SaveContext {
  home: ActionHome;
  trigger: Trigger | undefined;
  /** The languages in which texts are saved. */
  languages: readonly string[];
  /** The file chosen as the team's icon. */
  icon?: FileChoice;
  /** The stored values from which the form began. */
  before?: ActionValues;
}

/** The changes of an action's quiz properties: only complete ones, and only in quiz mode. */
function quizChanges(settings: ActionSettings, trigger: Trigger | undefined) {
  const changes = Object.entries(quizChangesOf(settings, trigger));
  // Media may be on their way while a field still holds a value that its author has to put right.
  const isWrong = changes.some(
    ([, { value }]) => typeof value === 'string' && value && typedNumber(value) === undefined,
  );
  if (isWrong) throw new Error(i18n.__('admin_error_number'));
  return Object.fromEntries(changes.filter(([, { operator, value }]) => operator && Number(value) > 0));
}

// Copies keep every language: a Location and its groups each choose theirs, and may choose more until they play.
const writtenSettings = (values: ActionValues, { home, languages }: SaveContext): ActionSettings =>
  settingsOf(values, home.level === 'gameType' ? languages : []);

const genericPropertiesOf = (values: ActionValues, context: SaveContext): ActionSettings => ({
  ...writtenSettings(values, context),
  ...(concernsOneTeam(values, context.trigger) && { appliesTo: 'team' }),
  quizModePropertiesWithValues: quizChanges(values, context.trigger),
});

/** The record of a new action. */
function constructNewAction(values: ActionValues, trigger: Trigger, context: SaveContext) {
  const { actionType, property } = values;
  return {
    actionType,
    gameTypeId: trigger.gameTypeId,
    gameTypeEventId: trigger._id,
    ...(rulesOf(actionType).target && { targetEventId: targetsToSave(values) }),
    ...(rulesOf(actionType).property && {
      property,
      propertyType: getProperties().find(({ _id }) => _id === property)?.propertyType,
    }),
    genericProperties: genericPropertiesOf(values, context),
  };
}

const storedApart = ['image', 'images', 'sound', 'video', 'ar', 'vr'] as const;

/**
 * The record of a changed action. Its media have operations of their own: a save leaves them to the server, which may
 * know newer ones.
 */
function constructUpdateAction(values: ActionValues, context: SaveContext) {
  const genericProperties = genericPropertiesOf(values, context);
  const before = context.before && writtenSettings(context.before, context);
  for (const field of storedApart) {
    delete genericProperties[field];
    delete before?.[field];
  }
  const record = { actionType: values.actionType, genericProperties };
  return before ? withBefore(record, before) : record;
}

/** Stores the form where the action lives. In a game type that may turn an older message into a newer kind. */
export async function addAction(form: ActionValues, action: Action | undefined, context: SaveContext): Promise<void> {
  // The picture goes first: an action never names an icon that isn't there.
  const changeTeamIconId = await iconId(currentPage().params._id, context.icon, form.changeTeamIconId);
  const values = { ...form, changeTeamIconId };
  if (!action) {
    // A colleague may have deleted it since the form was opened.
    if (!context.trigger) throw new Error(i18n.__('admin_gametype_actions_error_trigger_gone'));
    await addGameTypeEventAction(constructNewAction(values, context.trigger, context));
    return;
  }
  const { home } = context;
  const record = constructUpdateAction(values, context);
  if (home.level === 'gameType') await updateGameTypeEventAction(action._id, record, values.actionType);
  else if (home.level === 'location') await updateGameAction(home._id, action._id, record);
  else await updateGroupGameAction(home._id, action._id, record);
}
