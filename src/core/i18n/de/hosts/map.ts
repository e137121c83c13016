import type { map as keys } from '#core/i18n/en/hosts/map.ts';

export const map: Record<keyof typeof keys, string> = {
  gameleader_map_can_see_others: 'Sieht die anderen Teams',
  gameleader_map_center: 'Zurück zur Mitte',
  gameleader_map_for: 'Trigger von',
  gameleader_map_move_confirm_description:
    '<strong>__trigger__</strong> für <strong>alle Teams</strong> hierher verschieben?',
  gameleader_map_move_triggers: 'Trigger verschieben',
  gameleader_map_own_position: 'Meiner Position folgen',
  gameleader_map_select_to_display: 'Noch unbekannt, wo dieses Team ist',
  gameleader_team_invisible: 'Für die anderen Teams unsichtbar',
};
