import type { messages as keys } from '#core/i18n/en/hosts/messages.ts';

export const messages: Record<keyof typeof keys, string> = {
  gameleader_messages_new_helptext: '请先给__recipient__写点什么。',
  gameleader_messages_new_to_caption: '发给__recipient__的消息',
  gameleader_messages_photo_sent_confirmation: '照片已发送给__recipient__',
  gameleader_messages_recipient_all_teams: '所有队伍',
  gameleader_messages_recipient_this_team: '这支队伍',
  gameleader_messages_send_buttontext: '发送',
  gameleader_messages_sent_confirmation: '消息已发送给__recipient__',
  gameleader_messages_sent_error: '消息未能发送给__recipient__',
};
