import type { mails as keys } from '#core/i18n/en/server/mails.ts';

export const mails: Record<keyof typeof keys, string> = {
  account_mail_password_button: 'Passwort wählen',
  account_mail_password_subject: 'Wählen Sie ein neues Passwort',
  account_mail_password_text:
    'Hier wählen Sie ein neues Passwort. Haben Sie keines angefordert, können Sie diese E-Mail ignorieren.',
  account_mail_verify_button: 'Adresse bestätigen',
  account_mail_verify_subject: 'Bestätigen Sie Ihre E-Mail-Adresse',
  account_mail_verify_text:
    'Für das Konto „__account__“ wurde diese E-Mail-Adresse angegeben. Ist es Ihr Konto? Dann bestätigen Sie die Adresse, damit wir Sie erreichen können. Wenn nicht, können Sie diese E-Mail ignorieren.',
  admin_email_footer: 'Diese E-Mail kommt, weil uns diese Adresse für ein Konto oder ein Team genannt wurde.',
  admin_email_greetings: 'Freundliche Grüße',
  booking_mail_button: 'Spiel öffnen',
  booking_mail_code: 'Oder gib beim Anmelden diesen Code ein: __code__',
  booking_mail_subject: 'Dein Spiel ist bereit: __game__',
  booking_mail_text:
    'Danke für deine Buchung! Öffne das Spiel auf deinem Handy, sobald du vor Ort bist. Du kannst bis zum __date__ spielen.',
  endgame_mail_button: 'Deine __what__ ansehen',
  endgame_mail_description: 'Danke fürs Mitspielen! Über den Knopf findest du deine __what__.',
  endgame_mail_subject: 'Dein Spiel: __what__',
};
