import type { statistics as keys } from '#core/i18n/en/hosts/statistics.ts';

export const statistics: Record<keyof typeof keys, string> = {
  gameleader_stats_answer: 'Antwoord',
  gameleader_stats_attempt: 'poging',
  gameleader_stats_attempts: 'pogingen',
  gameleader_stats_attempts_heading: 'Goed na',
  gameleader_stats_correct_answer: 'Goed',
  gameleader_stats_no_action_selected: 'Kies een vraag om te zien wat de teams hebben geantwoord.',
  gameleader_stats_not_correct: 'Nog niet goed',
  gameleader_stats_percentage: 'Aandeel',
  gameleader_stats_select_action: 'Kies een vraag',
  gameleader_stats_select_no_result: 'Geen beantwoorde vraag gevonden',
  gameleader_stats_team: 'Teams',
};
