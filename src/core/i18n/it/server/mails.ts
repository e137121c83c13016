/*
 * Italian subjects, sentences and button texts for the mails about passwords, address
 * confirmation, bookings and finished games, closed by a shared greeting and footer.
 */
import type { mails as keys } from '#core/i18n/en/server/mails.ts';

/**
 * `__what__` has no article or possessive before it, unlike in French, so the value has to bring
 * its own: `le tue foto` gives `Guarda le tue foto`. `__date__` follows `fino al`, where `12
 * maggio` fits.
 */
export const mails: Record<keyof typeof keys, string> = {
  account_mail_password_button: 'Scegli una password',
  account_mail_password_subject: 'Scegli una nuova password',
  account_mail_password_text: 'Scegli qui una nuova password. Se non l’hai chiesta, ignora questa e-mail.',
  account_mail_verify_button: 'Conferma il mio indirizzo',
  account_mail_verify_subject: 'Conferma il tuo indirizzo e-mail',
  account_mail_verify_text:
    'Questo indirizzo e-mail è stato indicato per l’account “__account__”. È il tuo account? Conferma l’indirizzo, così possiamo contattarti. Se non è tuo, ignora questa e-mail.',
  admin_email_footer: 'Ricevi questa e-mail perché tu o la tua squadra ci avete dato questo indirizzo.',
  admin_email_greetings: 'Cordiali saluti,',
  booking_mail_button: 'Apri il gioco',
  booking_mail_code: 'Oppure inserisci questo codice quando accedi: __code__',
  booking_mail_subject: 'Il tuo gioco è pronto: __game__',
  booking_mail_text:
    'Grazie per la prenotazione! Apri il gioco sul telefono quando sei sul posto. Puoi giocare fino al __date__.',
  endgame_mail_button: 'Guarda __what__',
  endgame_mail_description: 'Grazie di aver giocato! Con il pulsante qui sotto trovi __what__.',
  endgame_mail_subject: 'Il tuo gioco: __what__',
};
