/*
 * Gives the Portuguese wording for the game leader's map: following positions and moving triggers.
 */
import type { map as keys } from '#core/i18n/en/hosts/map.ts';

/**
 * The question before a move stresses, with strong tags, both the trigger and that it moves for
 * all teams.
 */
export const map: Record<keyof typeof keys, string> = {
  gameleader_map_can_see_others: 'Vê as outras equipas',
  gameleader_map_center: 'Voltar ao centro',
  gameleader_map_for: 'Gatilhos de',
  gameleader_map_move_confirm_description:
    'Mover <strong>__trigger__</strong> para aqui para <strong>todas as equipas</strong>?',
  gameleader_map_move_triggers: 'Mover os gatilhos',
  gameleader_map_own_position: 'Seguir a minha posição',
  gameleader_map_select_to_display: 'Ainda não se sabe onde está esta equipa',
  gameleader_team_invisible: 'Invisível para as outras equipas',
};
