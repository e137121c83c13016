export const statistics = {
  gameleader_stats_answer: 'Answer',
  gameleader_stats_attempt: 'attempt',
  gameleader_stats_attempts: 'attempts',
  gameleader_stats_attempts_heading: 'Solved after',
  gameleader_stats_correct_answer: 'Right',
  gameleader_stats_no_action_selected: 'Choose a question to see what the teams answered.',
  gameleader_stats_not_correct: 'Not right so far',
  gameleader_stats_percentage: 'Share',
  gameleader_stats_select_action: 'Choose a question',
  gameleader_stats_select_no_result: 'No answered question found',
  gameleader_stats_team: 'Teams',
} as const;
