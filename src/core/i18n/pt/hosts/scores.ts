import type { scores as keys } from '#core/i18n/en/hosts/scores.ts';

export const scores: Record<keyof typeof keys, string> = {
  gameleader_scores_footer_link_context: '.',
  gameleader_scores_footer_link_text: 'Mostrar todos',
  gameleader_scores_footer_text: 'Estes são os primeiros __count__ lugares.',
  gameleader_team_email: 'E-mail',
  gameleader_team_main: 'Aparelho principal',
  gameleader_team_main_switch: 'Mudar o aparelho principal',
  gameleader_team_phone: 'Telefone',
};
