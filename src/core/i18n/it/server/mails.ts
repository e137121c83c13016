import type { mails as keys } from '#core/i18n/en/server/mails.ts';

export const mails: Record<keyof typeof keys, string> = {
  admin_email_footer: 'Ricevi questa e-mail perché tu o la tua squadra ci avete dato questo indirizzo.',
  admin_email_greetings: 'Cordiali saluti,',
  endgame_mail_button: 'Guarda __what__',
  endgame_mail_description: 'Grazie di aver giocato! Con il pulsante qui sotto trovi __what__.',
  endgame_mail_subject: 'Il tuo gioco: __what__',
};
