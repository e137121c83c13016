import type { triggers as keys } from '#core/i18n/en/office/triggers.ts';

export const triggers: Record<keyof typeof keys, string> = {
  admin_gametype_triggers_quiz_mode_error_changeproperty:
    'De quizmodus gaat niet samen met een eigenschapscontrole. Verwijder die actie eerst uit deze trigger.',
  admin_gametype_triggers_quiz_mode_error_negative_blank_trigger:
    'In de quizmodus kan een fout antwoord geen andere trigger laten afgaan. Haal die instelling eerst weg bij de acties van deze trigger.',
  admin_gametype_triggers_quiz_mode_max_exceeded: 'Een quiz kan hooguit 3 eigenschappen wijzigen.',
  admin_gametype_triggers_remove_error:
    'Deze trigger wordt nog gebruikt door een actie van ‘__event__’. Verwijder die actie eerst.',
  admin_gametype_triggers_remove_error_blank_placement:
    'Deze trigger gaat af als spelers ‘__event__’ plaatsen. Hij verdwijnt als je die verwijdert.',
  admin_gametype_triggers_remove_negative_error:
    'Deze trigger gaat nog af als er iets misgaat in ‘__event__’. Pas die actie eerst aan.',
  admin_gametype_triggers_remove_option_error:
    'Spelers kunnen deze trigger nog kiezen in ‘__event__’. Verwijder die keuze eerst.',
};
