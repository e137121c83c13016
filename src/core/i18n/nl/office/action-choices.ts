import type { actionChoices as keys } from '#core/i18n/en/office/action-choices.ts';

export const actionChoices: Record<keyof typeof keys, string> = {
  admin_choicepicker_option_add: 'Keuze toevoegen',
  admin_choicepicker_option_blank_label: 'Laat deze verborgen trigger afgaan',
  admin_choicepicker_option_default_label: 'Als de tijd om is',
  admin_choicepicker_option_default_value: 'Gaat er niets af',
  admin_choicepicker_option_option_label: 'Wat spelers kiezen',
  admin_gametype_actions_choicepicker_option: 'Keuze',
  admin_gametype_actions_quizmode_properties_label: 'Wat het telt in de quiz',
  admin_gametype_actions_quizmode_properties_panel:
    'Een team krijgt dit voor een goed antwoord, of voor wat het bevestigd of ingestuurd heeft.',
  admin_gametype_actions_quizmode_value: 'Met hoeveel',
};
