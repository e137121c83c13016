import type { registration as keys } from '#core/i18n/en/players/registration.ts';

export const registration: Record<keyof typeof keys, string> = {
  register_company: 'Empresa',
  register_email: 'Correo electrónico',
  register_email_error: 'Ya hay una cuenta con este correo electrónico.',
  register_email_warning: 'Escribe un correo electrónico completo.',
  register_fields_error: 'Hay campos que debes revisar.',
  register_first: 'Nombre',
  register_general_error: 'No se ha podido crear tu cuenta. Inténtalo más tarde.',
  register_last: 'Apellidos',
  register_name_warning: 'Rellena este campo.',
  register_password: 'Contraseña',
  register_password_warning: 'Usa al menos 8 caracteres, con una mayúscula, una minúscula y una cifra.',
  register_sign_up: 'Crear cuenta',
  register_username: 'Elige un nombre de usuario',
  register_username_error: 'Este nombre de usuario ya está en uso. Elige otro.',
};
