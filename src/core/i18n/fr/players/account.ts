/*
 * French texts for an account's password and e-mail address: asking for a reset link, replacing an
 * old password, confirming an address, and the messages for input that is refused. The English
 * object lends only its keys, through a type import that is gone at run time, so this module pulls
 * in no English text.
 */
import type { account as keys } from '#core/i18n/en/players/account.ts';

/**
 * Only `verify_address_question` takes values. Its placeholders must stay spelled `__account__`
 * and `__address__`, since the lookup replaces exact matches, but they may stand in any order in
 * the sentence. The inbox button has the same wording under two keys,
 * `admin_account_status_verify_check_email_inbox_button` and `verify_check_email_inbox_button`, so
 * changing one leaves the other as it was. The limits 6 and 32 are part of the sentence and not
 * filled in.
 */
export const account: Record<keyof typeof keys, string> = {
  account_mail_stays:
    'Ce serveur n’envoie pas encore d’e-mails. La personne qui le gère peut vous donner le lien : le journal du serveur indique le fichier.',
  admin_account_password_reset_check_email_inbox_paragraph:
    'Nous vous avons envoyé un lien pour choisir un nouveau mot de passe. Rien reçu ? Regardez aussi dans vos spams.',
  admin_account_password_reset_send: 'M’envoyer un lien',
  admin_account_status_newpassword_caption: 'Nouveau mot de passe',
  admin_account_status_oldpassword_caption: 'Mot de passe actuel',
  admin_account_status_oldpassword_placeholder: 'Votre mot de passe actuel',
  admin_account_status_password_change_button: 'Enregistrer le mot de passe',
  admin_account_status_password_change_incorrect_error: 'Votre mot de passe actuel n’est pas correct.',
  admin_account_status_password_change_paragraph:
    'Votre mot de passe est ancien. Choisissez-en un nouveau pour continuer.',
  admin_account_status_password_changed_confirmation: 'Votre mot de passe a été modifié',
  admin_account_status_passwords_equal_error:
    'Votre nouveau mot de passe est identique à l’actuel. Choisissez-en un autre.',
  admin_account_status_repeat_caption: '(encore une fois)',
  admin_account_status_verify_check_email_inbox_button: 'Consultez votre boîte mail',
  admin_settings_users_create_email_caption: 'Adresse e-mail',
  admin_settings_users_create_email_error: 'Saisissez une adresse e-mail complète.',
  admin_settings_users_create_email_placeholder: 'nom@exemple.fr',
  admin_settings_users_create_password_error: 'De 6 à 32 caractères, dont une majuscule, une minuscule et un chiffre.',
  admin_settings_users_create_password_placeholder: 'Mot de passe',
  admin_settings_users_create_password_repeat_error: 'Les deux mots de passe ne sont pas identiques.',
  verify_address_caption: 'Votre adresse e-mail',
  verify_address_no: 'Non',
  verify_address_question:
    'Le compte « __account__ » veut utiliser votre adresse __address__ pour se connecter et choisir de nouveaux mots de passe. Est-ce votre compte ?',
  verify_address_yes: 'Oui, c’est le mien',
  verify_check_email_inbox_button: 'Consultez votre boîte mail',
  verify_check_email_inbox_paragraph:
    'Nous vous avons envoyé un e-mail. Ouvrez le lien qu’il contient pour confirmer votre adresse. Rien reçu ? Regardez aussi dans vos spams.',
  verify_email_button: 'Envoyer l’e-mail de confirmation',
  verify_email_paragraph:
    'Votre adresse e-mail n’est pas encore confirmée. Faites-vous envoyer un e-mail et ouvrez le lien qu’il contient.',
};
