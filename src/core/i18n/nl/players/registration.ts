/*
 * Gives the Dutch labels, hints and errors for signing up. A missing or extra key fails to
 * compile, as the type takes its keys from English.
 */
import type { registration as keys } from '#core/i18n/en/players/registration.ts';

/**
 * The platform's refusals “Username already exists” and “Email already exists” reach the screen as
 * register_username_error and register_email_error, through whyFailed.
 */
export const registration: Record<keyof typeof keys, string> = {
  register_company: 'Bedrijf',
  register_email: 'E-mailadres',
  register_email_error: 'Er is al een account met dit e-mailadres.',
  register_email_warning: 'Vul een volledig e-mailadres in.',
  register_fields_error: 'Een paar velden kloppen nog niet.',
  register_first: 'Voornaam',
  register_general_error: 'Je account kon niet worden aangemaakt. Probeer het later nog eens.',
  register_last: 'Achternaam',
  register_name_warning: 'Vul dit nog in.',
  register_password: 'Wachtwoord',
  register_password_warning: 'Gebruik minstens 8 tekens, met een hoofdletter, een kleine letter en een cijfer.',
  register_sign_up: 'Account aanmaken',
  register_username: 'Kies een gebruikersnaam',
  register_username_error: 'Deze gebruikersnaam is al bezet. Kies een andere.',
};
