import type { triggers as keys } from '#core/i18n/en/hosts/triggers.ts';

export const triggers: Record<keyof typeof keys, string> = {
  event_visibility_invisible: 'oculto',
  event_visibility_visible: 'visible',
  gameleader_all_teams_caption: 'Todos los equipos',
  gameleader_events_confirm_button: 'Sí, adelante',
  gameleader_events_confirm_cancel_button: 'Cancelar',
  gameleader_events_confirm_all_description:
    '¿Activar <strong>__trigger__</strong> para <strong>todos los equipos</strong>?',
  gameleader_events_confirm_description: '¿Activar <strong>__trigger__</strong> para <strong>__team__</strong>?',
  gameleader_events_confirm_title: '¿Seguro?',
  gameleader_events_late_description:
    'A las __time__ no había conexión para activar <strong>__trigger__</strong> para <strong>__team__</strong>.',
  gameleader_events_late_title: '¿Activarlo ahora?',
  gameleader_events_select_team_message: 'Elige primero un equipo',
  gameleader_events_timer_confirmation: 'Temporizador iniciado para __target_team__',
  gameleader_events_timer_error: 'El temporizador no se inició para __target_team__',
  gameleader_events_trigger_confirmation: 'Activado para __target_team__',
  gameleader_events_trigger_error: 'No ha funcionado para __target_team__',
  gameleader_map_fire_event: 'Activar',
  gameleader_map_fire_event_context: 'Ocurre al momento para __team__, esté donde esté el equipo.',
  gameleader_no: 'No',
  gameleader_random_place_button: 'Colocar',
  gameleader_random_place_confirm_description: 'Los lugares aleatorios aparecen en el mapa de __team__.',
  gameleader_random_replace_button: 'Recolocar',
  gameleader_random_replace_confirm_description: 'Los lugares aleatorios de __team__ cambian de sitio.',
  gameleader_random_replace_description: 'Lugares aleatorios',
  gameleader_random_replace_error: 'No se han podido colocar los lugares',
  gameleader_random_replace_success: 'Los lugares están colocados',
  gameleader_teamselection_caption: 'Equipo',
  gameleader_teamselection_none_message: 'Ningún equipo',
  gameleader_yes: 'Sí',
};
