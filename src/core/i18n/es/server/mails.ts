import type { mails as keys } from '#core/i18n/en/server/mails.ts';

export const mails: Record<keyof typeof keys, string> = {
  account_mail_password_button: 'Elegir contraseña',
  account_mail_password_subject: 'Elige una nueva contraseña',
  account_mail_password_text: 'Elige aquí una nueva contraseña. Si no la has pedido, puedes ignorar este correo.',
  account_mail_verify_button: 'Confirmar mi dirección',
  account_mail_verify_subject: 'Confirma tu dirección de correo',
  account_mail_verify_text:
    'Se ha indicado esta dirección de correo para la cuenta «__account__». ¿Es tu cuenta? Confirma la dirección para que podamos contactar contigo. Si no es tuya, puedes ignorar este correo.',
  admin_email_footer: 'Recibes este correo porque tú o tu equipo nos disteis esta dirección.',
  admin_email_greetings: 'Un cordial saludo,',
  booking_mail_button: 'Abrir el juego',
  booking_mail_code: 'O introduce este código al iniciar sesión: __code__',
  booking_mail_subject: 'Tu juego está listo: __game__',
  booking_mail_text:
    '¡Gracias por tu reserva! Abre el juego en tu teléfono cuando estés en el lugar. Puedes jugar hasta el __date__.',
  endgame_mail_button: 'Ver tus __what__',
  endgame_mail_description: '¡Gracias por jugar! Con el botón de abajo encontrarás tus __what__.',
  endgame_mail_subject: 'Tu juego: __what__',
};
