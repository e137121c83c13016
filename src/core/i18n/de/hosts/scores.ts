import type { scores as keys } from '#core/i18n/en/hosts/scores.ts';

export const scores: Record<keyof typeof keys, string> = {
  gameleader_scores_footer_link_context: '.',
  gameleader_scores_footer_link_text: 'Alle anzeigen',
  gameleader_scores_footer_text: 'Das sind die ersten __count__ Plätze.',
  gameleader_team_email: 'E-Mail',
  gameleader_team_main: 'Hauptgerät',
  gameleader_team_main_switch: 'Hauptgerät wechseln',
  gameleader_team_phone: 'Telefon',
};
