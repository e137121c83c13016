import type { scores as keys } from '#core/i18n/en/hosts/scores.ts';

export const scores: Record<keyof typeof keys, string> = {
  gameleader_scores_footer_link_context: '.',
  gameleader_scores_footer_link_text: 'Les afficher toutes',
  gameleader_scores_footer_text: 'Voici les __count__ premières places.',
  gameleader_team_email: 'E-mail',
  gameleader_team_main: 'Appareil principal',
  gameleader_team_main_switch: 'Changer d’appareil principal',
  gameleader_team_phone: 'Téléphone',
};
