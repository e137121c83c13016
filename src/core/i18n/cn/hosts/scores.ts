import type { scores as keys } from '#core/i18n/en/hosts/scores.ts';

export const scores: Record<keyof typeof keys, string> = {
  gameleader_scores_footer_link_context: '。',
  gameleader_scores_footer_link_text: '显示全部',
  gameleader_scores_footer_text: '这里是前 __count__ 名。',
  gameleader_scores_player_count: '玩家人数',
  gameleader_team_email: '邮箱',
  gameleader_team_main: '主设备',
  gameleader_team_main_remove_warning_host: '__current__将不再持有主设备。下一部加入的手机将接替它。',
  gameleader_team_main_switch: '更换主设备',
  gameleader_team_main_switch_warning_host: '主设备将从__current__转给__name__。',
  gameleader_team_phone: '电话',
};
