import type { scores as keys } from '#core/i18n/en/hosts/scores.ts';

export const scores: Record<keyof typeof keys, string> = {
  gameleader_scores_footer_link_context: '。',
  gameleader_scores_footer_link_text: '显示全部',
  gameleader_scores_footer_text: '这里是前 __count__ 名。',
  gameleader_team_email: '邮箱',
  gameleader_team_main: '主设备',
  gameleader_team_main_switch: '更换主设备',
  gameleader_team_phone: '电话',
};
