import type { account as keys } from '#core/i18n/en/players/account.ts';

export const account: Record<keyof typeof keys, string> = {
  account_mail_stays:
    'Dieser Server verschickt noch keine E-Mails. Wer ihn betreibt, kann Ihnen den Link geben: Das Protokoll des Servers nennt die Datei.',
  admin_account_password_reset_check_email_inbox_paragraph:
    'Wir haben Ihnen einen Link für ein neues Passwort geschickt. Nichts angekommen? Sehen Sie auch im Spam-Ordner nach.',
  admin_account_password_reset_send: 'Link senden',
  admin_account_status_newpassword_caption: 'Neues Passwort',
  admin_account_status_oldpassword_caption: 'Aktuelles Passwort',
  admin_account_status_oldpassword_placeholder: 'Ihr aktuelles Passwort',
  admin_account_status_password_change_button: 'Passwort speichern',
  admin_account_status_password_change_incorrect_error: 'Ihr aktuelles Passwort stimmt nicht.',
  admin_account_status_password_change_paragraph:
    'Ihr Passwort ist schon lange in Gebrauch. Wählen Sie ein neues, um fortzufahren.',
  admin_account_status_password_changed_confirmation: 'Ihr Passwort wurde geändert',
  admin_account_status_passwords_equal_error:
    'Ihr neues Passwort ist dasselbe wie das aktuelle. Wählen Sie ein anderes.',
  admin_account_status_repeat_caption: '(noch einmal)',
  admin_account_status_verify_check_email_inbox_button: 'Sehen Sie in Ihr Postfach',
  admin_settings_users_create_email_caption: 'E-Mail-Adresse',
  admin_settings_users_create_email_error: 'Geben Sie eine vollständige E-Mail-Adresse ein.',
  admin_settings_users_create_email_placeholder: 'name@beispiel.de',
  admin_settings_users_create_password_error:
    '6 bis 32 Zeichen, darunter ein Großbuchstabe, ein Kleinbuchstabe und eine Ziffer.',
  admin_settings_users_create_password_placeholder: 'Passwort',
  admin_settings_users_create_password_repeat_error: 'Die beiden Passwörter stimmen nicht überein.',
  verify_address_caption: 'Ihre E-Mail-Adresse',
  verify_address_no: 'Nein',
  verify_address_question:
    'Das Konto „__account__“ möchte Ihre Adresse __address__ nutzen, um sich anzumelden und neue Passwörter zu wählen. Ist es Ihr Konto?',
  verify_address_yes: 'Ja, es ist meins',
  verify_check_email_inbox_button: 'Sehen Sie in Ihr Postfach',
  verify_check_email_inbox_paragraph:
    'Wir haben Ihnen eine E-Mail geschickt. Öffnen Sie den Link darin, um Ihre Adresse zu bestätigen. Nichts angekommen? Sehen Sie auch im Spam-Ordner nach.',
  verify_email_button: 'Bestätigungs-E-Mail senden',
  verify_email_paragraph:
    'Ihre E-Mail-Adresse ist noch nicht bestätigt. Lassen Sie sich eine E-Mail schicken und öffnen Sie den Link darin.',
};
