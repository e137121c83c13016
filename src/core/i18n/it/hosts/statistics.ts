/*
 * Italian wording for the statistics on answers, with exactly the keys of the English file.
 */
import type { statistics as keys } from '#core/i18n/en/hosts/statistics.ts';

/**
 * `Giusta` is feminine because it describes `risposta`; a different noun would need a different
 * ending. As in French, `tentativo` and `tentativi` are separate keys.
 */
export const statistics: Record<keyof typeof keys, string> = {
  gameleader_stats_answer: 'Risposta',
  gameleader_stats_attempt: 'tentativo',
  gameleader_stats_attempts: 'tentativi',
  gameleader_stats_attempts_heading: 'Giusta dopo',
  gameleader_stats_correct_answer: 'Giusta',
  gameleader_stats_no_action_selected: 'Scegli una domanda per vedere le risposte delle squadre.',
  gameleader_stats_not_correct: 'Non ancora giusta',
  gameleader_stats_percentage: 'Quota',
  gameleader_stats_select_action: 'Scegli una domanda',
  gameleader_stats_select_no_result: 'Nessuna domanda con risposte',
  gameleader_stats_team: 'Squadre',
};
