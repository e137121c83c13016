/*
 * Supplies the Portuguese texts for signing up: labels, warnings about what was typed, and errors
 * for a refused account.
 */
import type { registration as keys } from '#core/i18n/en/players/registration.ts';

/**
 * whyFailed shows the username and e-mail errors in place of the platform's English reasons, and
 * finds them by these key names.
 */
export const registration: Record<keyof typeof keys, string> = {
  register_company: 'Empresa',
  register_email: 'E-mail',
  register_email_error: 'Já existe uma conta com este e-mail.',
  register_email_warning: 'Escreve um e-mail completo.',
  register_fields_error: 'Alguns campos ainda não estão certos.',
  register_first: 'Nome próprio',
  register_general_error: 'Não foi possível criar a tua conta. Tenta mais tarde.',
  register_last: 'Apelido',
  register_name_warning: 'Preenche este campo.',
  register_password: 'Palavra-passe',
  register_password_warning: 'Usa pelo menos 8 caracteres, com uma maiúscula, uma minúscula e um algarismo.',
  register_sign_up: 'Criar conta',
  register_username: 'Escolhe um nome de utilizador',
  register_username_error: 'Este nome de utilizador já existe. Escolhe outro.',
};
