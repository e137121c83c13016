import type { map as keys } from '#core/i18n/en/hosts/map.ts';

export const map: Record<keyof typeof keys, string> = {
  gameleader_map_can_see_others: 'Ziet de andere teams',
  gameleader_map_center: 'Terug naar het midden',
  gameleader_map_for: 'Triggers van',
  gameleader_map_move_confirm_description:
    '<strong>__trigger__</strong> hierheen verplaatsen voor <strong>alle teams</strong>?',
  gameleader_map_move_triggers: 'Triggers verplaatsen',
  gameleader_map_own_position: 'Mijn positie volgen',
  gameleader_map_select_to_display: 'Nog onbekend waar dit team is',
  gameleader_team_invisible: 'Onzichtbaar voor de andere teams',
};
