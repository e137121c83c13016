import type { settings as keys } from '#core/i18n/en/office/settings.ts';

export const settings: Record<keyof typeof keys, string> = {
  admin_credits_current_amount: 'Je saldo',
  admin_credits_email: 'E-mailadres',
  admin_credits_warning_label: 'Waarschuw me bij minder dan',
  admin_settings_caption: 'Instellingen',
  admin_settings_credits_manage: 'Credits beheren',
  admin_settings_language: 'Taal',
  admin_settings_most_addresses:
    'E-mails gaan al naar zoveel adressen als kan. Verwijder er een die niemand meer nodig heeft.',
  admin_settings_own_caption: 'Jouw account',
  admin_settings_users_admin: 'Werkt in de backoffice',
  admin_settings_users_caption: 'Gebruikers',
  admin_settings_users_create_gameleader_button: 'Nieuwe spelleider',
  admin_settings_users_create_new_button: 'Account aanmaken',
  admin_settings_users_create_password_caption: 'Wachtwoord',
  admin_settings_users_create_password_repeat_caption: 'Nogmaals het wachtwoord',
  admin_settings_users_create_password_repeat_placeholder: 'Hetzelfde wachtwoord',
  admin_settings_users_create_user_button: 'Nieuwe klant',
  admin_settings_users_create_username_caption: 'Gebruikersnaam',
  admin_settings_users_create_username_error: 'Vul een gebruikersnaam in.',
  admin_settings_users_create_username_placeholder: 'Gebruikersnaam',
  admin_settings_users_credits: 'Speelt op credits',
  admin_settings_users_error_title: 'Weet je het zeker?',
  admin_settings_users_gameleader: 'Leidt spellen',
  admin_settings_users_owner: 'Leidt spellen voor',
  admin_settings_users_remove_alone_text:
    'Dit account verdwijnt voorgoed. Verder hoort niemand bij deze klant: daarna kan niemand meer bij de spellen, credits en boekingen.',
  admin_settings_users_remove_error_text: 'Dit account verdwijnt voorgoed.',
  admin_settings_users_remove_last_text:
    'Dit account verdwijnt voorgoed. Het is het enige van deze klant dat in de backoffice werkt. Tot je een ander account daar laat werken, kan niemand groepen plannen en krijgt wie boekt geen code. Spellen, credits en boekingen blijven bewaard voor het volgende account.',
  admin_settings_users_self_remove_error_text: 'Je komt met dit account niet meer in de backoffice.',
};
