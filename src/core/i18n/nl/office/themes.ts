import type { themes as keys } from '#core/i18n/en/office/themes.ts';

export const themes: Record<keyof typeof keys, string> = {
  'admin_theme_button_validation-error-text': 'Zo ziet een foutmelding eruit',
  admin_theme_edit_no_rights: 'Je kunt dit thema bekijken, maar niet wijzigen.',
  admin_theme_example_button_primary: 'Hoofdknop',
  admin_theme_example_button_secondary: 'Tweede knop',
  admin_theme_example_button_tertiary: 'Derde knop',
  admin_theme_test_generic: 'Een bericht voor je spelers',
  admin_theme_test_negative: 'Er ging iets mis',
  admin_theme_test_positive: 'Er ging iets goed',
  admin_theme_test_warning: 'Iets om op te letten',
};
