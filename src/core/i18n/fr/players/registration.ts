/*
 * French labels and messages for the form that creates an account. None of them has a placeholder,
 * so the lookup returns them as they stand.
 */
import type { registration as keys } from '#core/i18n/en/players/registration.ts';

/**
 * For the e-mail address, `register_email_warning` speaks of one that is incomplete and
 * `register_email_error` of one that already has an account; swapping them would mislead the
 * reader.
 */
export const registration: Record<keyof typeof keys, string> = {
  register_company: 'Entreprise',
  register_email: 'Adresse e-mail',
  register_email_error: 'Un compte existe déjà avec cette adresse e-mail.',
  register_email_warning: 'Saisissez une adresse e-mail complète.',
  register_fields_error: 'Certains champs sont à revoir.',
  register_first: 'Prénom',
  register_general_error: 'Votre compte n’a pas pu être créé. Réessayez plus tard.',
  register_last: 'Nom',
  register_name_warning: 'Veuillez remplir ce champ.',
  register_password: 'Mot de passe',
  register_password_warning: 'Au moins 8 caractères, dont une majuscule, une minuscule et un chiffre.',
  register_sign_up: 'Créer un compte',
  register_username: 'Choisissez un nom d’utilisateur',
  register_username_error: 'Ce nom d’utilisateur est déjà pris. Choisissez-en un autre.',
};
