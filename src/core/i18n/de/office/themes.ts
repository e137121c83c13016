import type { themes as keys } from '#core/i18n/en/office/themes.ts';

export const themes: Record<keyof typeof keys, string> = {
  'admin_theme_button_validation-error-text': 'So sieht ein Fehler aus',
  admin_theme_edit_no_rights: 'Sie können dieses Thema ansehen, aber nicht ändern.',
  admin_theme_example_button_primary: 'Hauptknopf',
  admin_theme_example_button_secondary: 'Zweiter Knopf',
  admin_theme_example_button_tertiary: 'Dritter Knopf',
  admin_theme_test_generic: 'Eine Nachricht für Ihre Spieler',
  admin_theme_test_negative: 'Etwas ist schiefgegangen',
  admin_theme_test_positive: 'Etwas hat geklappt',
  admin_theme_test_warning: 'Etwas zum Aufpassen',
};
