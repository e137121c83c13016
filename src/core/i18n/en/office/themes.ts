export const themes = {
  'admin_theme_button_validation-error-text': 'This is how an error looks',
  admin_theme_edit_no_rights: 'You can look at this theme but not change it.',
  admin_theme_example_button_primary: 'Main button',
  admin_theme_example_button_secondary: 'Second button',
  admin_theme_example_button_tertiary: 'Third button',
  admin_theme_test_generic: 'A message for your players',
  admin_theme_test_negative: 'Something went wrong',
  admin_theme_test_positive: 'Something went well',
  admin_theme_test_warning: 'Something to look out for',
} as const;
