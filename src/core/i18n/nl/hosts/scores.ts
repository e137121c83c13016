import type { scores as keys } from '#core/i18n/en/hosts/scores.ts';

export const scores: Record<keyof typeof keys, string> = {
  gameleader_scores_footer_link_context: '.',
  gameleader_scores_footer_link_text: 'Toon ze allemaal',
  gameleader_scores_footer_text: 'Dit zijn de eerste __count__ plaatsen.',
  gameleader_scores_player_count: 'Spelers',
  gameleader_team_email: 'E-mail',
  gameleader_team_main: 'Hoofdtoestel',
  gameleader_team_main_remove_warning_host:
    '__current__ heeft dan niet meer het hoofdtoestel. De volgende telefoon die zich aansluit, neemt het over.',
  gameleader_team_main_switch: 'Ander hoofdtoestel kiezen',
  gameleader_team_main_switch_warning_host: 'Het hoofdtoestel gaat van __current__ naar __name__.',
  gameleader_team_phone: 'Telefoon',
};
