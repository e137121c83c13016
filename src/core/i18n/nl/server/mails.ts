/*
 * Gives the Dutch wording for mails about accounts, bookings and finished games. Names between
 * double underscores, such as __code__, are places for values.
 */
import type { mails as keys } from '#core/i18n/en/server/mails.ts';

/**
 * A text must keep the value names of its English counterpart, letter for letter: “Bekijk je
 * __what__” yields the one name __what__, and a test compares that with English. The words around
 * it are free.
 */
export const mails: Record<keyof typeof keys, string> = {
  account_mail_password_button: 'Wachtwoord kiezen',
  account_mail_password_subject: 'Kies een nieuw wachtwoord',
  account_mail_password_text:
    'Hier kies je een nieuw wachtwoord. Heb je er niet om gevraagd, dan hoef je niets te doen.',
  account_mail_verify_button: 'Mijn adres bevestigen',
  account_mail_verify_subject: 'Bevestig je e-mailadres',
  account_mail_verify_text:
    'Voor het account ‘__account__’ is dit e-mailadres opgegeven. Is het jouw account? Bevestig het adres dan, zodat we je kunnen bereiken. Zo niet, dan hoef je niets te doen.',
  admin_email_footer: 'Je krijgt deze e-mail omdat jij of je team ons dit adres gaf.',
  admin_email_greetings: 'Met vriendelijke groet,',
  booking_mail_button: 'Spel openen',
  booking_mail_code: 'Of vul deze code in bij het inloggen: __code__',
  booking_mail_subject: 'Je spel staat klaar: __game__',
  booking_mail_text:
    'Bedankt voor je boeking! Open het spel op je telefoon zodra je er bent. Je kunt spelen tot en met __date__.',
  endgame_mail_button: 'Bekijk je __what__',
  endgame_mail_description: 'Bedankt voor het meespelen! Met de knop hieronder vind je je __what__.',
  endgame_mail_subject: 'Je spel: __what__',
};
