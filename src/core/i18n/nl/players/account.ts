import type { account as keys } from '#core/i18n/en/players/account.ts';

export const account: Record<keyof typeof keys, string> = {
  account_mail_stays:
    'Deze server verstuurt nog geen e-mails. Wie hem beheert, kan je de link geven: het logboek van de server noemt het bestand.',
  admin_account_password_reset_check_email_inbox_paragraph:
    'We hebben je een link gestuurd om een nieuw wachtwoord te kiezen. Niets te zien? Kijk ook bij je spam.',
  admin_account_password_reset_send: 'Stuur me een link',
  admin_account_status_newpassword_caption: 'Nieuw wachtwoord',
  admin_account_status_oldpassword_caption: 'Huidig wachtwoord',
  admin_account_status_oldpassword_placeholder: 'Je huidige wachtwoord',
  admin_account_status_password_change_button: 'Wachtwoord opslaan',
  admin_account_status_password_change_incorrect_error: 'Je huidige wachtwoord klopt niet.',
  admin_account_status_password_change_paragraph:
    'Je gebruikt je wachtwoord al lang. Kies een nieuw om verder te gaan.',
  admin_account_status_password_changed_confirmation: 'Je wachtwoord is gewijzigd',
  admin_account_status_passwords_equal_error: 'Je nieuwe wachtwoord is hetzelfde als het huidige. Kies een ander.',
  admin_account_status_repeat_caption: '(nogmaals)',
  admin_account_status_verify_check_email_inbox_button: 'Kijk in je mailbox',
  admin_settings_users_create_email_caption: 'E-mailadres',
  admin_settings_users_create_email_error: 'Vul een volledig e-mailadres in.',
  admin_settings_users_create_email_placeholder: 'naam@voorbeeld.nl',
  admin_settings_users_create_password_error:
    'Gebruik 6 tot 32 tekens, met een hoofdletter, een kleine letter en een cijfer.',
  admin_settings_users_create_password_placeholder: 'Wachtwoord',
  admin_settings_users_create_password_repeat_error: 'De wachtwoorden zijn niet hetzelfde.',
  verify_address_caption: 'Je e-mailadres',
  verify_address_no: 'Nee',
  verify_address_question:
    'Het account ‘__account__’ wil je adres __address__ gebruiken om in te loggen en nieuwe wachtwoorden te kiezen. Is het jouw account?',
  verify_address_yes: 'Ja, het is van mij',
  verify_check_email_inbox_button: 'Kijk in je mailbox',
  verify_check_email_inbox_paragraph:
    'We hebben je een e-mail gestuurd. Open de link erin om je adres te bevestigen. Niets te zien? Kijk ook bij je spam.',
  verify_email_button: 'Bevestigingsmail sturen',
  verify_email_paragraph: 'Je e-mailadres is nog niet bevestigd. Laat je een e-mail sturen en open de link erin.',
};
