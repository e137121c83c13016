import type { triggers as keys } from '#core/i18n/en/office/triggers.ts';

export const triggers: Record<keyof typeof keys, string> = {
  admin_gametype_triggers_quiz_mode_error_changeproperty:
    'Der Quizmodus verträgt sich nicht mit einer Eigenschaftsprüfung. Entfernen Sie diese Aktion zuerst aus dem Trigger.',
  admin_gametype_triggers_quiz_mode_error_negative_blank_trigger:
    'Im Quizmodus kann eine falsche Antwort keinen anderen Trigger auslösen. Entfernen Sie diese Einstellung zuerst aus den Aktionen des Triggers.',
  admin_gametype_triggers_quiz_mode_max_exceeded: 'Ein Quiz kann höchstens 3 Eigenschaften ändern.',
  admin_gametype_triggers_remove_error:
    'Dieser Trigger wird noch von einer Aktion von „__event__“ verwendet. Entfernen Sie diese Aktion zuerst.',
  admin_gametype_triggers_remove_error_blank_placement:
    'Dieser Trigger wird ausgelöst, wenn Spieler „__event__“ platzieren. Er verschwindet, wenn Sie jenen entfernen.',
  admin_gametype_triggers_remove_negative_error:
    'Dieser Trigger wird noch ausgelöst, wenn in „__event__“ etwas schiefgeht. Ändern Sie diese Aktion zuerst.',
  admin_gametype_triggers_remove_option_error:
    'Spieler können diesen Trigger in „__event__“ noch wählen. Entfernen Sie diese Option zuerst.',
};
