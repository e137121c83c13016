/*
 * Italian labels and messages for the form that creates an account, all of them without values to
 * fill in.
 */
import type { registration as keys } from '#core/i18n/en/players/registration.ts';

/**
 * `Nome` is the given name here and `Cognome` the surname, while the French `Nom` is the surname;
 * copying labels between the two languages by their looks would swap the fields.
 */
export const registration: Record<keyof typeof keys, string> = {
  register_company: 'Azienda',
  register_email: 'Indirizzo e-mail',
  register_email_error: 'Esiste già un account con questo indirizzo e-mail.',
  register_email_warning: 'Inserisci un indirizzo e-mail completo.',
  register_fields_error: 'Alcuni campi sono da rivedere.',
  register_first: 'Nome',
  register_general_error: 'Non è stato possibile creare il tuo account. Riprova più tardi.',
  register_last: 'Cognome',
  register_name_warning: 'Compila questo campo.',
  register_password: 'Password',
  register_password_warning: 'Usa almeno 8 caratteri, con una maiuscola, una minuscola e una cifra.',
  register_sign_up: 'Crea account',
  register_username: 'Scegli un nome utente',
  register_username_error: 'Questo nome utente è già in uso. Scegline un altro.',
};
