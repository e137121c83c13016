/*
 * French subjects, sentences and button texts of the mails about passwords, address confirmation,
 * bookings and finished games, with a greeting and footer. Each mail is spread over several keys,
 * so its parts have to be reworded together.
 */
import type { mails as keys } from '#core/i18n/en/server/mails.ts';

/**
 * The sentences around a placeholder decide what its value can look like. `__what__` follows `vos`
 * and so needs a plural without an article: `photos` gives `Voir vos photos`. `__date__` stands
 * between `jusqu’au` and `inclus`, where `12 mai` fits.
 */
export const mails: Record<keyof typeof keys, string> = {
  account_mail_password_button: 'Choisir un mot de passe',
  account_mail_password_subject: 'Choisissez un nouveau mot de passe',
  account_mail_password_text:
    'Choisissez ici un nouveau mot de passe. Si vous ne l’avez pas demandé, ignorez cet e-mail.',
  account_mail_verify_button: 'Confirmer mon adresse',
  account_mail_verify_subject: 'Confirmez votre adresse e-mail',
  account_mail_verify_text:
    'Cette adresse e-mail a été indiquée pour le compte « __account__ ». Est-ce votre compte ? Confirmez l’adresse pour que nous puissions vous joindre. Sinon, ignorez cet e-mail.',
  admin_email_footer: 'Vous recevez cet e-mail parce que vous ou votre équipe nous avez donné cette adresse.',
  admin_email_greetings: 'Cordialement,',
  booking_mail_button: 'Ouvrir le jeu',
  booking_mail_code: 'Ou saisissez ce code à la connexion : __code__',
  booking_mail_subject: 'Votre jeu est prêt : __game__',
  booking_mail_text:
    'Merci pour votre réservation ! Ouvrez le jeu sur votre téléphone une fois sur place. Vous pouvez jouer jusqu’au __date__ inclus.',
  endgame_mail_button: 'Voir vos __what__',
  endgame_mail_description: 'Merci d’avoir joué ! Le bouton ci-dessous vous mène à vos __what__.',
  endgame_mail_subject: 'Votre partie : __what__',
};
