/*
 * Lets an author see a picked notice colour at work, by raising real notices that wear the values
 * being edited.
 */
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { TrovelUtils } from '#ui/trovel-utils.ts';
import { type NoticeColour, noticesFor } from './old-colours.ts';
import type { OldColour, ThemeValues } from './theme-values.ts';

const texts: Record<NoticeColour, [kind: string, text: TextKey]> = {
  alert: ['alert', 'admin_theme_test_generic'],
  alertSuccess: ['success', 'admin_theme_test_positive'],
  alertWarning: ['warning', 'admin_theme_test_warning'],
  alertError: ['error', 'admin_theme_test_negative'],
};

/** Shows the notices, one after the other, that wear the colour. */
export function showTestNotices(colour: OldColour, values: ThemeValues): void {
  const { textAlert, textAlertLink } = values;
  for (const [i, notice] of noticesFor(colour).entries()) {
    const [kind, text] = texts[notice];
    // Carries the background of this one notice and the two text colours that all four share.
    const theme = { [notice]: values[notice], textAlert, textAlertLink };
    const options = { timeout: 2000, link: 'test', theme };
    // The step of 200 spaces them out: textAlert touches four notices, which get 0, 200, 400 and
    // 600.
    TrovelUtils.sAlertTimeout(i18n.markup(text), i * 200, kind, 'test', undefined, options);
  }
}
