import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { Texts } from '#core/languages.ts';
import { actionTypeToCaption } from '#model/content/action-captions.ts';
import type { ActionKind } from '#model/content/actions.ts';
import type { ActionValues } from './action-values.ts';

// The texts that players read where an author leaves one empty, in the language that is edited.

/** The title that players read above an assignment without one. */
export function defaultHeader(kind: ActionKind, language: string): string {
  const captions: Partial<Record<ActionKind, TextKey>> = { fireblank: 'take_property', changelatlngcompass: 'follow' };
  const own = captions[kind];
  const caption = own ? i18n.__(own, {}, language) : actionTypeToCaption(kind, language);
  return [i18n.__('admin_question_header_placeholder'), caption].filter(Boolean).join(' ');
}

const comparison: Partial<Record<string, TextKey>> = {
  notEqualTo: 'compare_not_unequal',
  greaterThan: 'compare_not_greater_than',
  smallerThan: 'compare_not_smaller_than',
};

/** The text that a team reads when its answer isn't accepted, or a check fails. */
export function defaultErrorMessage(
  { actionType, operator = 'equalTo', value }: ActionValues,
  property: { propertyName: Texts } | undefined,
  language: string,
): string {
  const examples: Partial<Record<ActionKind, () => string>> = {
    askmcquestion: () => i18n.__('answer_incorrect', { answer: 'A' }, language),
    askopenquestion: () => i18n.__('answer_incorrect', { answer: 'XYZ' }, language),
    askphoto: () => i18n.__('photo_rejected', {}, language),
    askvideo: () => i18n.__('video_rejected', {}, language),
    checkproperty: () =>
      [
        property?.propertyName[language],
        i18n.__(comparison[operator] ?? 'compare_not_equal', {}, language),
        value === '' || value === undefined ? 0 : value,
      ].join(' '),
  };
  return [i18n.__('admin_gametype_actions_errormessage_placeholder_default'), examples[actionType]?.()]
    .filter(Boolean)
    .join(' ');
}
