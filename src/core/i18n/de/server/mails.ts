import type { mails as keys } from '#core/i18n/en/server/mails.ts';

export const mails: Record<keyof typeof keys, string> = {
  admin_email_footer: 'Sie erhalten diese E-Mail, weil Sie oder Ihr Team uns diese Adresse gegeben haben.',
  admin_email_greetings: 'Freundliche Grüße',
  endgame_mail_button: 'Deine __what__ ansehen',
  endgame_mail_description: 'Danke fürs Mitspielen! Über den Knopf findest du deine __what__.',
  endgame_mail_subject: 'Dein Spiel: __what__',
};
