import type { mails as keys } from '#core/i18n/en/server/mails.ts';

export const mails: Record<keyof typeof keys, string> = {
  admin_email_footer: '你收到此邮件，是因为你或你的队伍留下了这个地址。',
  admin_email_greetings: '祝好',
  endgame_mail_button: '查看__what__',
  endgame_mail_description: '感谢参与！点击下方按钮即可查看__what__。',
  endgame_mail_subject: '你的游戏：__what__',
};
