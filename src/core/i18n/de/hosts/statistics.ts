import type { statistics as keys } from '#core/i18n/en/hosts/statistics.ts';

export const statistics: Record<keyof typeof keys, string> = {
  gameleader_stats_answer: 'Antwort',
  gameleader_stats_attempt: 'Versuch',
  gameleader_stats_attempts: 'Versuche',
  gameleader_stats_attempts_heading: 'Richtig nach',
  gameleader_stats_correct_answer: 'Richtig',
  gameleader_stats_no_action_selected: 'Wähle eine Frage, um zu sehen, was die Teams geantwortet haben.',
  gameleader_stats_not_correct: 'Bisher nicht richtig',
  gameleader_stats_percentage: 'Anteil',
  gameleader_stats_select_action: 'Wähle eine Frage',
  gameleader_stats_select_no_result: 'Keine beantwortete Frage gefunden',
  gameleader_stats_team: 'Teams',
};
