import type { mails as keys } from '#core/i18n/en/server/mails.ts';

export const mails: Record<keyof typeof keys, string> = {
  account_mail_password_button: '设置密码',
  account_mail_password_subject: '设置新密码',
  account_mail_password_text: '请在此设置新密码。如果你没有提出请求，请忽略此邮件。',
  account_mail_verify_button: '确认我的邮箱',
  account_mail_verify_subject: '确认你的邮箱地址',
  account_mail_verify_text:
    '账户“__account__”填写了此邮箱地址。这是你的账户吗？请确认地址，以便我们与你联系。如果不是，请忽略此邮件。',
  admin_email_footer: '你收到此邮件，是因为你或你的队伍留下了这个地址。',
  admin_email_greetings: '祝好',
  booking_mail_button: '打开游戏',
  booking_mail_code: '也可以在登录时输入此代码：__code__',
  booking_mail_subject: '你的游戏已准备好：__game__',
  booking_mail_text: '感谢预订！到达现场后，用手机打开游戏。游戏有效期至__date__。',
  endgame_mail_button: '查看__what__',
  endgame_mail_description: '感谢参与！点击下方按钮即可查看__what__。',
  endgame_mail_subject: '你的游戏：__what__',
};
