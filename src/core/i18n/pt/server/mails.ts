/*
 * Supplies the Portuguese texts of mails for choosing a password, confirming an address, opening a
 * booked game and looking back on a played one. Subject, body and button of a mail have separate
 * keys.
 */
import type { mails as keys } from '#core/i18n/en/server/mails.ts';

/**
 * In the endgame button and description “as tuas” is feminine plural, so the noun put in for
 * __what__ has to agree, as “fotografias” would. The subject has it after a colon, where gender
 * doesn't matter.
 */
export const mails: Record<keyof typeof keys, string> = {
  account_mail_password_button: 'Escolher palavra-passe',
  account_mail_password_subject: 'Escolhe uma nova palavra-passe',
  account_mail_password_text: 'Escolhe aqui uma nova palavra-passe. Se não a pediste, podes ignorar este e-mail.',
  account_mail_verify_button: 'Confirmar o meu endereço',
  account_mail_verify_subject: 'Confirma o teu endereço de e-mail',
  account_mail_verify_text:
    'Este endereço de e-mail foi indicado para a conta “__account__”. A conta é tua? Confirma o endereço para te podermos contactar. Se não for, podes ignorar este e-mail.',
  admin_email_footer: 'Recebes este e-mail porque tu ou a tua equipa nos deram este endereço.',
  admin_email_greetings: 'Com os melhores cumprimentos,',
  booking_mail_button: 'Abrir o jogo',
  booking_mail_code: 'Ou introduz este código ao iniciar sessão: __code__',
  booking_mail_subject: 'O teu jogo está pronto: __game__',
  booking_mail_text:
    'Obrigado pela tua reserva! Abre o jogo no telemóvel quando chegares ao local. Podes jogar até __date__.',
  endgame_mail_button: 'Ver as tuas __what__',
  endgame_mail_description: 'Obrigado por jogares! No botão abaixo encontras as tuas __what__.',
  endgame_mail_subject: 'O teu jogo: __what__',
};
