import { i18n } from '#core/i18n/i18n.ts';
import type { Marked } from '#core/i18n/keys.ts';
import { inlineMarkup } from '#core/inline-marks.ts';
import { ask } from '#ui/kit/dialogs.tsx';

/** Asks before something happens to teams that can't be taken back. */
export const askFirst = (text: Marked, confirm = i18n.__('gameleader_events_confirm_button')): Promise<boolean> =>
  ask({
    kind: 'warning',
    title: i18n.__('gameleader_events_confirm_title'),
    text: inlineMarkup(text),
    cancel: i18n.__('gameleader_events_confirm_cancel_button'),
    confirm,
  });
