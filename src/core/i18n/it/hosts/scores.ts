/*
 * Italian texts for the score list and for the contact details and main device of a team.
 */
import type { scores as keys } from '#core/i18n/en/hosts/scores.ts';

/**
 * The footer is cut into text, link and what follows the link, here a lone full stop, so that each
 * language can punctuate around the link. With 10 for `__count__`, it opens with `Questi sono i
 * primi 10 posti.`
 */
export const scores: Record<keyof typeof keys, string> = {
  gameleader_scores_footer_link_context: '.',
  gameleader_scores_footer_link_text: 'Mostra tutti',
  gameleader_scores_footer_text: 'Questi sono i primi __count__ posti.',
  gameleader_scores_player_count: 'Giocatori',
  gameleader_team_email: 'E-mail',
  gameleader_team_main: 'Dispositivo principale',
  gameleader_team_main_remove_warning_host:
    '__current__ non avrà più il dispositivo principale. Il prossimo telefono che si unisce prende il suo posto.',
  gameleader_team_main_switch: 'Cambia il dispositivo principale',
  gameleader_team_main_switch_warning_host: 'Il dispositivo principale passa da __current__ a __name__.',
  gameleader_team_phone: 'Telefono',
};
