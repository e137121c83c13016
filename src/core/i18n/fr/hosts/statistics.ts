/*
 * French wording for the statistics on how teams answered questions. Keyed by the English object,
 * so a key that is missing or unknown here fails the type check.
 */
import type { statistics as keys } from '#core/i18n/en/hosts/statistics.ts';

/**
 * The lookup does no counting, so singular and plural are separate keys: `essai` goes with 1,
 * `essais` with 3.
 */
export const statistics: Record<keyof typeof keys, string> = {
  gameleader_stats_answer: 'Réponse',
  gameleader_stats_attempt: 'essai',
  gameleader_stats_attempts: 'essais',
  gameleader_stats_attempts_heading: 'Trouvée après',
  gameleader_stats_correct_answer: 'Juste',
  gameleader_stats_no_action_selected: 'Choisissez une question pour voir les réponses des équipes.',
  gameleader_stats_not_correct: 'Pas encore juste',
  gameleader_stats_percentage: 'Part',
  gameleader_stats_select_action: 'Choisissez une question',
  gameleader_stats_select_no_result: 'Aucune question avec des réponses',
  gameleader_stats_team: 'Équipes',
};
