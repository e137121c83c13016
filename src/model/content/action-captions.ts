import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { AskingKind } from './action-kinds.ts';

/** The captions of assignments by their kind. The message that comes with a picked trigger speaks for itself. */
const captions = {
  askmcquestion: 'multiple_choice_question',
  askopenquestion: 'open_question',
  choicepicker: 'choice_picker',
  askphoto: 'photo_question',
  askvideo: 'video_question',
  sendmessage: 'message',
  sendassignmentmessage: 'message',
  takeproperty: 'take_property',
} as const satisfies Record<Exclude<AskingKind, 'fireblank'>, TextKey>;

const hasCaption = (kind: string): kind is keyof typeof captions => Object.hasOwn(captions, kind);

/** What players read above an assignment without a title. */
export const actionTypeToCaption = (kind: string, language?: string): string | undefined =>
  hasCaption(kind) ? i18n.__(captions[kind], {}, language) : undefined;

const inLiveLog = ['sendmessage', 'askopenquestion', 'askmcquestion', 'askphoto', 'askvideo'];

/** What game leaders read in the live log and the statistics, which name the questions and messages alone. */
export const humanReadableActionType = (kind: string): string =>
  (inLiveLog.includes(kind) && actionTypeToCaption(kind)) || fixed.otherAction;
