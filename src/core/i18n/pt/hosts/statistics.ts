/*
 * Gives the Portuguese wording for statistics on how teams answered a question.
 */
import type { statistics as keys } from '#core/i18n/en/hosts/statistics.ts';

/**
 * “Certa” is feminine because it describes “resposta”. Singular and plural have keys of their own,
 * so the code that shows a number must choose: 1 tentativa, 2 tentativas.
 */
export const statistics: Record<keyof typeof keys, string> = {
  gameleader_stats_answer: 'Resposta',
  gameleader_stats_attempt: 'tentativa',
  gameleader_stats_attempts: 'tentativas',
  gameleader_stats_attempts_heading: 'Certa após',
  gameleader_stats_correct_answer: 'Certa',
  gameleader_stats_no_action_selected: 'Escolhe uma pergunta para veres o que as equipas responderam.',
  gameleader_stats_not_correct: 'Ainda não certa',
  gameleader_stats_percentage: 'Percentagem',
  gameleader_stats_select_action: 'Escolhe uma pergunta',
  gameleader_stats_select_no_result: 'Nenhuma pergunta com respostas',
  gameleader_stats_team: 'Equipas',
};
