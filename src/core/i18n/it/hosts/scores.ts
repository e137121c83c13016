import type { scores as keys } from '#core/i18n/en/hosts/scores.ts';

export const scores: Record<keyof typeof keys, string> = {
  gameleader_scores_footer_link_context: '.',
  gameleader_scores_footer_link_text: 'Mostra tutti',
  gameleader_scores_footer_text: 'Questi sono i primi __count__ posti.',
  gameleader_team_email: 'E-mail',
  gameleader_team_main: 'Dispositivo principale',
  gameleader_team_main_switch: 'Cambia il dispositivo principale',
  gameleader_team_phone: 'Telefono',
};
