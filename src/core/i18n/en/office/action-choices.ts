export const actionChoices = {
  admin_choicepicker_option_add: 'Add an option',
  admin_choicepicker_option_blank_label: 'Fires the hidden trigger',
  admin_choicepicker_option_default_label: 'When the time is up',
  admin_choicepicker_option_default_value: 'Nothing is fired',
  admin_choicepicker_option_option_label: 'What players choose',
  admin_gametype_actions_choicepicker_option: 'Option',
  admin_gametype_actions_quizmode_properties_label: 'What it counts in the quiz',
  admin_gametype_actions_quizmode_properties_panel:
    'A team gets this for a right answer, or for what it confirmed or sent.',
  admin_gametype_actions_quizmode_value: 'By how much',
} as const;
