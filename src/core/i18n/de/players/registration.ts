import type { registration as keys } from '#core/i18n/en/players/registration.ts';

export const registration: Record<keyof typeof keys, string> = {
  register_company: 'Unternehmen',
  register_email: 'E-Mail-Adresse',
  register_email_error: 'Zu dieser E-Mail-Adresse gibt es schon ein Konto.',
  register_email_warning: 'Geben Sie eine vollständige E-Mail-Adresse ein.',
  register_fields_error: 'Einige Felder stimmen noch nicht.',
  register_first: 'Vorname',
  register_general_error: 'Ihr Konto konnte nicht angelegt werden. Versuchen Sie es später noch einmal.',
  register_last: 'Nachname',
  register_name_warning: 'Bitte ausfüllen.',
  register_password: 'Passwort',
  register_password_warning: 'Mindestens 8 Zeichen, darunter ein Großbuchstabe, ein Kleinbuchstabe und eine Ziffer.',
  register_sign_up: 'Konto anlegen',
  register_username: 'Benutzername wählen',
  register_username_error: 'Dieser Benutzername ist vergeben. Wählen Sie einen anderen.',
};
