/*
 * Italian texts for the host's map: following teams, moving triggers and who can see whom.
 */
import type { map as keys } from '#core/i18n/en/hosts/map.ts';

/**
 * `Trigger di` ends in a preposition and needs a name after it. The move question names all teams
 * in fixed words, so `__trigger__` is its only value.
 */
export const map: Record<keyof typeof keys, string> = {
  gameleader_map_can_see_others: 'Vede le altre squadre',
  gameleader_map_center: 'Torna al centro',
  gameleader_map_for: 'Trigger di',
  gameleader_map_move_confirm_description:
    'Spostare <strong>__trigger__</strong> qui per <strong>tutte le squadre</strong>?',
  gameleader_map_move_triggers: 'Sposta i trigger',
  gameleader_map_own_position: 'Segui la mia posizione',
  gameleader_map_select_to_display: 'Non si sa ancora dove sia questa squadra',
  gameleader_team_invisible: 'Invisibile alle altre squadre',
};
