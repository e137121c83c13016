import { i18n } from '#core/i18n/i18n.ts';
import type { AskingKind } from '#model/content/action-kinds.ts';
import type { Action, ActionKind, ActionSettings } from '#model/content/actions.ts';
import { getOperator, valueText } from './operator-words.ts';

/** Whether the next actions of the chain wait for success, or for any answer. */
type Mark = 'blocking' | 'semi-blocking';

interface ActionNote {
  mark: Mark;
  text: string;
}

/** What an action's note depends on beside its own settings. */
interface Surroundings {
  /** The action's trigger is a quiz. */
  isQuiz: boolean;
  /** The action is the copy of a Location or of a group: their lists have notes for fewer cases. */
  isCopy: boolean;
  /** The name of the property that the action works on. */
  property: string;
}

type Rule = (settings: ActionSettings, surroundings: Surroundings) => ActionNote | undefined;

const semiBlocking = (text: string): ActionNote => ({ mark: 'semi-blocking', text });

const hasLimit = ({ timeoutLimit }: ActionSettings) => !!timeoutLimit && timeoutLimit !== 'unlimited';

/** The note's text for when a quiz goes on by itself, as its time is up. */
const orTimesUp = (text: string, settings: ActionSettings, { isQuiz }: Surroundings): string =>
  isQuiz && hasLimit(settings) ? `${text} ${i18n.__('admin_gametype_actions_info_times_up')}` : text;

const answered: Rule = (settings, around) => {
  const anyAnswer = i18n.__('admin_gametype_actions_info_answer_quizmode');
  if (around.isQuiz) return semiBlocking(orTimesUp(anyAnswer, settings, around));
  if (settings.isSurvey && !around.isCopy) {
    const inTime = hasLimit(settings) ? ` ${i18n.__('admin_gametype_actions_info_in_time')}` : '';
    return semiBlocking(anyAnswer + inTime);
  }
  return { mark: 'blocking', text: i18n.__('admin_gametype_actions_info_answer') };
};

const checkedAnswer: Rule = (settings, around) => {
  if (around.isQuiz) {
    const text = settings.reviewStep
      ? i18n.__('admin_gametype_actions_info_submit')
      : i18n.__('admin_gametype_actions_info_approval_quizmode');
    return semiBlocking(orTimesUp(text, settings, around));
  }
  const text =
    settings.manualCheckMode === 'autoReview'
      ? i18n.__('admin_gametype_actions_info_auto_approval')
      : i18n.__('admin_gametype_actions_info_approval');
  return { mark: settings.isSurvey && !around.isCopy ? 'semi-blocking' : 'blocking', text };
};

/** The rule for a photo or a video. */
const sent =
  (
    sentKey: `admin_gametype_actions_info_send${'photo' | 'video'}`,
    submitKey: `admin_gametype_actions_info_${'photo' | 'video'}_submit`,
  ): Rule =>
  ({ manualCheck, reviewStep }, { isQuiz }) => {
    if (!manualCheck) return semiBlocking(i18n.__(sentKey));
    if (!isQuiz) return { mark: 'blocking', text: i18n.__('admin_gametype_actions_info_approval') };
    return semiBlocking(i18n.__(reviewStep ? submitKey : 'admin_gametype_actions_info_approval_quizmode'));
  };

/** The notes by kind. Each kind that waits for a team has one. */
const rules: Partial<Record<ActionKind, Rule>> & Record<AskingKind, Rule> = {
  checkproperty: ({ operator, value }, { isQuiz, property }) => ({
    mark: isQuiz ? 'semi-blocking' : 'blocking',
    text: i18n.__('admin_gametype_actions_info_checkproperty', {
      property,
      operator: getOperator(operator),
      value: valueText(value),
    }),
  }),
  askmcquestion: answered,
  askopenquestion: (settings, around) => (settings.manualCheck ? checkedAnswer : answered)(settings, around),
  askphoto: sent('admin_gametype_actions_info_sendphoto', 'admin_gametype_actions_info_photo_submit'),
  askvideo: sent('admin_gametype_actions_info_sendvideo', 'admin_gametype_actions_info_video_submit'),
  sendmessage: ({ readConfirm }) =>
    readConfirm ? semiBlocking(i18n.__('admin_gametype_actions_info_readconfirm')) : undefined,
  sendassignmentmessage: () => semiBlocking(i18n.__('admin_gametype_actions_info_readconfirm')),
  choicepicker: (settings, around) =>
    semiBlocking(orTimesUp(i18n.__('admin_gametype_actions_info_choicepicker'), settings, around)),
  fireblank: ({ appliesTo }, { isCopy }) =>
    appliesTo === 'other' && !isCopy ? semiBlocking(i18n.__('admin_gametype_actions_info_fireblank_other')) : undefined,
  takeproperty: (_settings, { isCopy }) =>
    isCopy ? undefined : semiBlocking(i18n.__('admin_gametype_actions_info_take_property')),
};

/** The note on an action's place in its chain: for what the next ones wait. */
export const noteOf = (
  { actionType, genericProperties }: Pick<Action, 'actionType' | 'genericProperties'>,
  surroundings: Surroundings,
): ActionNote | undefined => rules[actionType]?.(genericProperties, surroundings);
