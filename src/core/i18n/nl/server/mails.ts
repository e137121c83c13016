import type { mails as keys } from '#core/i18n/en/server/mails.ts';

export const mails: Record<keyof typeof keys, string> = {
  admin_email_footer: 'Je krijgt deze e-mail omdat jij of je team ons dit adres gaf.',
  admin_email_greetings: 'Met vriendelijke groet,',
  endgame_mail_button: 'Bekijk je __what__',
  endgame_mail_description: 'Bedankt voor het meespelen! Met de knop hieronder vind je je __what__.',
  endgame_mail_subject: 'Je spel: __what__',
};
