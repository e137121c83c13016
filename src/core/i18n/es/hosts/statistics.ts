import type { statistics as keys } from '#core/i18n/en/hosts/statistics.ts';

export const statistics: Record<keyof typeof keys, string> = {
  gameleader_stats_answer: 'Respuesta',
  gameleader_stats_attempt: 'intento',
  gameleader_stats_attempts: 'intentos',
  gameleader_stats_attempts_heading: 'Correcta tras',
  gameleader_stats_correct_answer: 'Correcta',
  gameleader_stats_no_action_selected: 'Elige una pregunta para ver qué han respondido los equipos.',
  gameleader_stats_not_correct: 'Aún no correcta',
  gameleader_stats_percentage: 'Porcentaje',
  gameleader_stats_select_action: 'Elige una pregunta',
  gameleader_stats_select_no_result: 'Ninguna pregunta con respuestas',
  gameleader_stats_team: 'Equipos',
};
