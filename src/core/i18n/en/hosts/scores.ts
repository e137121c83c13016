export const scores = {
  gameleader_scores_footer_link_context: '.',
  gameleader_scores_footer_link_text: 'Show all of them',
  gameleader_scores_footer_text: 'These are the first __count__ places.',
  gameleader_scores_player_count: 'Players',
  gameleader_team_email: 'Email',
  gameleader_team_main: 'Main device',
  gameleader_team_main_remove_warning_host:
    '__current__ no longer carries the main device. The next phone that joins the team takes over.',
  gameleader_team_main_switch: 'Change the main device',
  gameleader_team_main_switch_warning_host: 'The main device goes from __current__ to __name__.',
  gameleader_team_phone: 'Phone',
} as const;
