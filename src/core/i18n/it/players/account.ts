/*
 * Italian texts for the password and e-mail address of an account, from asking for a reset link to
 * confirming an address. They speak to the reader as `tu`, where the French ones use `vous`; a new
 * text has to keep to that, or the tone changes from one screen to the next.
 */
import type { account as keys } from '#core/i18n/en/players/account.ts';

/**
 * `verify_address_question` names both the account and the address, because it asks the owner of
 * an address whether that account is theirs; `verify_address_yes` and `verify_address_no` are its
 * answers and have to fit the question when it is reworded. `Controlla la posta` stands under two
 * keys, one with the `admin_account_status_` prefix and one without. The password rule, 6 to 32
 * characters, is written out in the sentence, so it does not follow a limit set elsewhere.
 */
export const account: Record<keyof typeof keys, string> = {
  account_mail_stays:
    'Questo server non invia ancora e-mail. Chi lo gestisce può darti il link: il registro del server indica il file.',
  admin_account_password_reset_check_email_inbox_paragraph:
    'Ti abbiamo inviato un link per scegliere una nuova password. Non è arrivato nulla? Guarda anche nello spam.',
  admin_account_password_reset_send: 'Inviami un link',
  admin_account_status_newpassword_caption: 'Nuova password',
  admin_account_status_oldpassword_caption: 'Password attuale',
  admin_account_status_oldpassword_placeholder: 'La tua password attuale',
  admin_account_status_password_change_button: 'Salva password',
  admin_account_status_password_change_incorrect_error: 'La tua password attuale non è corretta.',
  admin_account_status_password_change_paragraph:
    'Usi questa password da molto tempo. Scegline una nuova per continuare.',
  admin_account_status_password_changed_confirmation: 'La tua password è stata cambiata',
  admin_account_status_passwords_equal_error: 'La nuova password è uguale a quella attuale. Scegline un’altra.',
  admin_account_status_repeat_caption: '(di nuovo)',
  admin_account_status_verify_check_email_inbox_button: 'Controlla la posta',
  admin_settings_users_create_email_caption: 'Indirizzo e-mail',
  admin_settings_users_create_email_error: 'Inserisci un indirizzo e-mail completo.',
  admin_settings_users_create_email_placeholder: 'nome@esempio.it',
  admin_settings_users_create_password_error: 'Usa da 6 a 32 caratteri, con una maiuscola, una minuscola e una cifra.',
  admin_settings_users_create_password_placeholder: 'Password',
  admin_settings_users_create_password_repeat_error: 'Le due password non coincidono.',
  verify_address_caption: 'Il tuo indirizzo e-mail',
  verify_address_no: 'No',
  verify_address_question:
    'L’account “__account__” vuole usare il tuo indirizzo __address__ per accedere e scegliere nuove password. È il tuo account?',
  verify_address_yes: 'Sì, è mio',
  verify_check_email_inbox_button: 'Controlla la posta',
  verify_check_email_inbox_paragraph:
    'Ti abbiamo inviato un’e-mail. Apri il link per confermare il tuo indirizzo. Non è arrivato nulla? Guarda anche nello spam.',
  verify_email_button: 'Invia e-mail di conferma',
  verify_email_paragraph:
    'Il tuo indirizzo e-mail non è ancora confermato. Fatti inviare un’e-mail e apri il link che contiene.',
};
