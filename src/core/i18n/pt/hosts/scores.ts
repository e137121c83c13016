/*
 * Gives the Portuguese wording for the score list and for a team's contact details and main
 * device.
 */
import type { scores as keys } from '#core/i18n/en/hosts/scores.ts';

export const scores: Record<keyof typeof keys, string> = {
  gameleader_scores_footer_link_context: '.',
  gameleader_scores_footer_link_text: 'Mostrar todos',
  gameleader_scores_footer_text: 'Estes são os primeiros __count__ lugares.',
  gameleader_scores_player_count: 'Jogadores',
  gameleader_team_email: 'E-mail',
  gameleader_team_main: 'Aparelho principal',
  gameleader_team_main_remove_warning_host:
    '__current__ deixa de ter o aparelho principal. O próximo telemóvel a entrar na equipa fica no seu lugar.',
  gameleader_team_main_switch: 'Mudar o aparelho principal',
  gameleader_team_main_switch_warning_host: 'O aparelho principal passa de __current__ para __name__.',
  gameleader_team_phone: 'Telefone',
};
