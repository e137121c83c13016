import type { mails as keys } from '#core/i18n/en/server/mails.ts';

export const mails: Record<keyof typeof keys, string> = {
  admin_email_footer: 'Recebes este e-mail porque tu ou a tua equipa nos deram este endereço.',
  admin_email_greetings: 'Com os melhores cumprimentos,',
  endgame_mail_button: 'Ver as tuas __what__',
  endgame_mail_description: 'Obrigado por jogares! No botão abaixo encontras as tuas __what__.',
  endgame_mail_subject: 'O teu jogo: __what__',
};
