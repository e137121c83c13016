import { rulesOf } from './action-kinds.ts';
import type { SettingName } from './action-settings.ts';
import type { Action, ActionKind, ActionSettings } from './actions.ts';
import { isShortAnswer } from './answer-details.ts';

type KindAndSettings = ActionSettings & { actionType: ActionKind };

/** Whether some answers are right and others wrong. In a survey none is. */
export const hasRightAnswer = ({ isSurvey }: ActionSettings): boolean => !isSurvey;

/** Whether a team can hear that it was wrong. A game leader can reject what is right by itself, too. */
export const canFail = (settings: KindAndSettings): boolean => {
  const isRejectable = rulesOf(settings.actionType).settings.includes('manualCheck') && !!settings.manualCheck;
  const isMedia = settings.actionType === 'askphoto' || settings.actionType === 'askvideo';
  return isRejectable || (!isMedia && hasRightAnswer(settings));
};

const showsOnMap = ({ actionType, visible }: KindAndSettings) => !actionType.startsWith('changemap') || visible;
const picksTeam = ({ actionType, appliesTo }: KindAndSettings) => actionType !== 'fireblank' || appliesTo === 'other';

/**
 * Settings that mean something only beside others. While they don't, no form shows them, and whatever they say nobody has
 * chosen.
 */
const besides: Partial<Record<SettingName, (settings: KindAndSettings) => unknown>> = {
  answer: hasRightAnswer,
  altAnswer: hasRightAnswer,
  answerDetails: hasRightAnswer,
  answerCorrect: hasRightAnswer,
  codeInput: isShortAnswer,
  errorMessageSetting: canFail,
  // Older actions leave it to their text how a team hears that it failed.
  errorMessage: settings => (settings.errorMessageSetting ?? 'custom') === 'custom' && canFail(settings),
  errorEventId: settings => settings.errorMessageSetting === 'blank' && canFail(settings),
  message: picksTeam,
  image: settings => showsOnMap(settings) && picksTeam(settings),
  gpx: showsOnMap,
  closeable: showsOnMap,
  closeButtonText: settings => showsOnMap(settings) && settings.closeable,
};

/** Whether a setting has an effect beside the others of its action. */
export function isInEffect(
  name: string,
  { actionType, genericProperties }: Pick<Action, 'actionType' | 'genericProperties'>,
) {
  const asked = besides[name as SettingName];
  return !asked || Boolean(asked({ ...genericProperties, actionType }));
}
