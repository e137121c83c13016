import type { settings as keys } from '#core/i18n/en/office/settings.ts';

export const settings: Record<keyof typeof keys, string> = {
  admin_credits_current_amount: 'Ihr Guthaben',
  admin_credits_email: 'E-Mail-Adresse',
  admin_credits_warning_label: 'Warnen bei weniger als',
  admin_settings_caption: 'Einstellungen',
  admin_settings_credits_manage: 'Credits verwalten',
  admin_settings_language: 'Sprache',
  admin_settings_most_addresses:
    'E-Mails gehen schon an so viele Adressen wie möglich. Entfernen Sie eine, die niemand mehr braucht.',
  admin_settings_own_caption: 'Ihr Konto',
  admin_settings_users_admin: 'Arbeitet im Backoffice',
  admin_settings_users_caption: 'Benutzer',
  admin_settings_users_create_gameleader_button: 'Neue Spielleitung',
  admin_settings_users_create_new_button: 'Konto anlegen',
  admin_settings_users_create_password_caption: 'Passwort',
  admin_settings_users_create_password_repeat_caption: 'Passwort wiederholen',
  admin_settings_users_create_password_repeat_placeholder: 'Dasselbe Passwort',
  admin_settings_users_create_user_button: 'Neuer Kunde',
  admin_settings_users_create_username_caption: 'Benutzername',
  admin_settings_users_create_username_error: 'Geben Sie einen Benutzernamen ein.',
  admin_settings_users_create_username_placeholder: 'Benutzername',
  admin_settings_users_credits: 'Spielt mit Credits',
  admin_settings_users_error_title: 'Sind Sie sicher?',
  admin_settings_users_gameleader: 'Leitet Spiele',
  admin_settings_users_owner: 'Leitet Spiele für',
  admin_settings_users_remove_alone_text:
    'Dieses Konto wird endgültig gelöscht. Sonst gehört niemand zu diesem Kunden: An seine Spiele, Credits und Buchungen kommt danach niemand mehr heran.',
  admin_settings_users_remove_error_text: 'Dieses Konto wird endgültig gelöscht.',
  admin_settings_users_remove_last_text:
    'Dieses Konto wird endgültig gelöscht. Es ist das einzige dieses Kunden, das im Backoffice arbeitet. Bis Sie ein anderes dort arbeiten lassen, kann niemand Gruppen planen, und wer bucht, bekommt keinen Code. Spiele, Credits und Buchungen bleiben für das nächste Konto erhalten.',
  admin_settings_users_self_remove_error_text: 'Sie kommen mit diesem Konto nicht mehr ins Backoffice.',
};
