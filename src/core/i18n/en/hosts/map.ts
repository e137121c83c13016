export const map = {
  gameleader_map_can_see_others: 'Sees the other teams',
  gameleader_map_center: 'Back to the centre',
  gameleader_map_for: 'Triggers of',
  gameleader_map_move_confirm_description: 'Move <strong>__trigger__</strong> here for <strong>all teams</strong>?',
  gameleader_map_move_triggers: 'Move triggers',
  gameleader_map_own_position: 'Follow my position',
  gameleader_map_select_to_display: 'Nobody knows yet where this team is',
  gameleader_team_invisible: 'Hidden from the other teams',
} as const;
