import type { scores as keys } from '#core/i18n/en/hosts/scores.ts';

export const scores: Record<keyof typeof keys, string> = {
  gameleader_scores_footer_link_context: '.',
  gameleader_scores_footer_link_text: 'Alle anzeigen',
  gameleader_scores_footer_text: 'Das sind die ersten __count__ Plätze.',
  gameleader_scores_player_count: 'Spieler',
  gameleader_team_email: 'E-Mail',
  gameleader_team_main: 'Hauptgerät',
  gameleader_team_main_remove_warning_host:
    '__current__ hat dann nicht mehr das Hauptgerät. Das nächste Handy, das dazukommt, übernimmt.',
  gameleader_team_main_switch: 'Hauptgerät wechseln',
  gameleader_team_main_switch_warning_host: 'Das Hauptgerät geht von __current__ an __name__.',
  gameleader_team_phone: 'Telefon',
};
