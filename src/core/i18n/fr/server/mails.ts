import type { mails as keys } from '#core/i18n/en/server/mails.ts';

export const mails: Record<keyof typeof keys, string> = {
  admin_email_footer: 'Vous recevez cet e-mail parce que vous ou votre équipe nous avez donné cette adresse.',
  admin_email_greetings: 'Cordialement,',
  endgame_mail_button: 'Voir vos __what__',
  endgame_mail_description: 'Merci d’avoir joué ! Le bouton ci-dessous vous mène à vos __what__.',
  endgame_mail_subject: 'Votre partie : __what__',
};
