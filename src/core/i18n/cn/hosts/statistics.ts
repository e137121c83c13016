import type { statistics as keys } from '#core/i18n/en/hosts/statistics.ts';

export const statistics: Record<keyof typeof keys, string> = {
  gameleader_stats_answer: '答案',
  gameleader_stats_attempt: '次',
  gameleader_stats_attempts: '次',
  gameleader_stats_attempts_heading: '答对所需次数',
  gameleader_stats_correct_answer: '正确',
  gameleader_stats_no_action_selected: '选择一道题，查看各队的答案。',
  gameleader_stats_not_correct: '尚未答对',
  gameleader_stats_percentage: '比例',
  gameleader_stats_select_action: '选择题目',
  gameleader_stats_select_no_result: '没有找到已回答的题目',
  gameleader_stats_team: '队伍',
};
