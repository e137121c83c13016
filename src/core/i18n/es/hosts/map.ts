import type { map as keys } from '#core/i18n/en/hosts/map.ts';

export const map: Record<keyof typeof keys, string> = {
  gameleader_map_can_see_others: 'Ve a los otros equipos',
  gameleader_map_center: 'Volver al centro',
  gameleader_map_for: 'Eventos de',
  gameleader_map_move_confirm_description:
    '¿Mover <strong>__trigger__</strong> aquí para <strong>todos los equipos</strong>?',
  gameleader_map_move_triggers: 'Mover los eventos',
  gameleader_map_own_position: 'Seguir mi posición',
  gameleader_map_select_to_display: 'Aún no se sabe dónde está este equipo',
  gameleader_team_invisible: 'Invisible para los otros equipos',
};
