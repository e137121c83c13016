/*
 * Holds further Chinese texts for game leaders, with the English keys as their type, so a key
 * added there must be added here too.
 */
import type { gameleader as keys } from '#core/i18n/en/hosts/gameleader.ts';

/**
 * Places such as `__current__` and `__name__` may move within a sentence, but not be translated.
 */
export const gameleader: Record<keyof typeof keys, string> = {
  gameleader_checks_unlimited: '不限',
  gameleader_info_mail_media: '用邮件发送__what__',
  gameleader_messages_photo_sent_confirmation: '照片已发送给__recipient__',
  gameleader_scores_player_count: '玩家人数',
  gameleader_send_score_warning_caption: '把__what__发给谁？',
  gameleader_settings_batch_team_access_code: '队伍代码',
  gameleader_settings_batch_team_pincode: 'PIN 码',
  gameleader_team_main_remove_warning_host: '__current__将不再持有主设备。下一部加入的手机将接替它。',
  gameleader_team_main_switch_warning_host: '主设备将从__current__转给__name__。',
};
