export const scores = {
  gameleader_scores_footer_link_context: '.',
  gameleader_scores_footer_link_text: 'Show all of them',
  gameleader_scores_footer_text: 'These are the first __count__ places.',
  gameleader_team_email: 'Email',
  gameleader_team_main: 'Main device',
  gameleader_team_main_switch: 'Change the main device',
  gameleader_team_phone: 'Phone',
} as const;
