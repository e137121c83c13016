import type { actionChoices as keys } from '#core/i18n/en/office/action-choices.ts';

export const actionChoices: Record<keyof typeof keys, string> = {
  admin_choicepicker_option_add: 'Option hinzufügen',
  admin_choicepicker_option_blank_label: 'Löst diesen verborgenen Trigger aus',
  admin_choicepicker_option_default_label: 'Wenn die Zeit um ist',
  admin_choicepicker_option_default_value: 'Wird nichts ausgelöst',
  admin_choicepicker_option_option_label: 'Was Spieler wählen',
  admin_gametype_actions_choicepicker_option: 'Option',
  admin_gametype_actions_quizmode_properties_label: 'Was es im Quiz zählt',
  admin_gametype_actions_quizmode_properties_panel:
    'Ein Team bekommt das für eine richtige Antwort oder für das, was es bestätigt oder gesendet hat.',
  admin_gametype_actions_quizmode_value: 'Um wie viel',
};
