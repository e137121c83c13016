import type { mails as keys } from '#core/i18n/en/server/mails.ts';

export const mails: Record<keyof typeof keys, string> = {
  admin_email_footer: 'Recibes este correo porque tú o tu equipo nos disteis esta dirección.',
  admin_email_greetings: 'Un cordial saludo,',
  endgame_mail_button: 'Ver tus __what__',
  endgame_mail_description: '¡Gracias por jugar! Con el botón de abajo encontrarás tus __what__.',
  endgame_mail_subject: 'Tu juego: __what__',
};
