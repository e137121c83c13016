import type { account as keys } from '#core/i18n/en/players/account.ts';

export const account: Record<keyof typeof keys, string> = {
  account_mail_stays:
    'Este servidor todavía no envía correos. Quien lo administra puede darte el enlace: el registro del servidor indica el archivo.',
  admin_account_password_reset_check_email_inbox_paragraph:
    'Te hemos enviado un enlace para elegir una contraseña nueva. ¿No ha llegado nada? Mira también en el spam.',
  admin_account_password_reset_send: 'Enviarme un enlace',
  admin_account_status_newpassword_caption: 'Contraseña nueva',
  admin_account_status_oldpassword_caption: 'Contraseña actual',
  admin_account_status_oldpassword_placeholder: 'Tu contraseña actual',
  admin_account_status_password_change_button: 'Guardar contraseña',
  admin_account_status_password_change_incorrect_error: 'Tu contraseña actual no es correcta.',
  admin_account_status_password_change_paragraph:
    'Llevas mucho tiempo con esta contraseña. Elige una nueva para continuar.',
  admin_account_status_password_changed_confirmation: 'Tu contraseña se ha cambiado',
  admin_account_status_passwords_equal_error: 'La contraseña nueva es igual que la actual. Elige otra.',
  admin_account_status_repeat_caption: '(otra vez)',
  admin_account_status_verify_check_email_inbox_button: 'Mira tu correo',
  admin_settings_users_create_email_caption: 'Correo electrónico',
  admin_settings_users_create_email_error: 'Escribe un correo electrónico completo.',
  admin_settings_users_create_email_placeholder: 'nombre@ejemplo.es',
  admin_settings_users_create_password_error: 'Usa de 6 a 32 caracteres, con una mayúscula, una minúscula y una cifra.',
  admin_settings_users_create_password_placeholder: 'Contraseña',
  admin_settings_users_create_password_repeat_error: 'Las dos contraseñas no coinciden.',
  verify_address_caption: 'Tu dirección de correo',
  verify_address_no: 'No',
  verify_address_question:
    'La cuenta «__account__» quiere usar tu dirección __address__ para iniciar sesión y elegir nuevas contraseñas. ¿Es tu cuenta?',
  verify_address_yes: 'Sí, es mía',
  verify_check_email_inbox_button: 'Mira tu correo',
  verify_check_email_inbox_paragraph:
    'Te hemos enviado un correo. Abre su enlace para confirmar tu dirección. ¿No ha llegado nada? Mira también en el spam.',
  verify_email_button: 'Enviar correo de confirmación',
  verify_email_paragraph:
    'Tu correo electrónico aún no está confirmado. Pide que te enviemos un correo y abre su enlace.',
};
