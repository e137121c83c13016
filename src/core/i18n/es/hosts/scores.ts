import type { scores as keys } from '#core/i18n/en/hosts/scores.ts';

export const scores: Record<keyof typeof keys, string> = {
  gameleader_scores_footer_link_context: '.',
  gameleader_scores_footer_link_text: 'Mostrar todos',
  gameleader_scores_footer_text: 'Estos son los primeros __count__ puestos.',
  gameleader_scores_player_count: 'Jugadores',
  gameleader_team_email: 'Correo',
  gameleader_team_main: 'Dispositivo principal',
  gameleader_team_main_remove_warning_host:
    '__current__ deja de tener el dispositivo principal. El próximo teléfono que se una ocupará su lugar.',
  gameleader_team_main_switch: 'Cambiar el dispositivo principal',
  gameleader_team_main_switch_warning_host: 'El dispositivo principal pasa de __current__ a __name__.',
  gameleader_team_phone: 'Teléfono',
};
