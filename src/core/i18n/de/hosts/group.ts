import type { group as keys } from '#core/i18n/en/hosts/group.ts';

export const group: Record<keyof typeof keys, string> = {
  gameleader_info_access_code: 'Zugangscode',
  gameleader_info_download: 'Teamzugänge herunterladen',
  gameleader_info_download_media: 'Fotos und Videos herunterladen',
  gameleader_info_game_code: 'Passwort',
  gameleader_info_group_name: 'Benutzername',
  gameleader_info_in_app: 'In der App',
  gameleader_info_login: 'So kommen Spieler hinein',
  gameleader_info_mail_media: '__what__ per E-Mail senden',
  gameleader_info_media: 'Fotos und Videos',
  gameleader_info_teams: 'Teams',
  gameleader_send_score_most_today:
    'Diese Gruppe hat heute so viele E-Mails verschickt, wie sie kann. Versuch es morgen noch einmal.',
  gameleader_send_score_warning_caption: 'An wen gehen __what__ per E-Mail?',
  gameleader_settings_batch_team_access_code: 'Teamcode',
  gameleader_settings_batch_team_amount: 'Anzahl der Teams',
  gameleader_settings_batch_team_amount_error: 'Du kannst 30 Teams auf einmal anlegen.',
  gameleader_settings_batch_team_create: 'Teams anlegen',
  gameleader_settings_batch_team_create_disabled:
    'Schließe die Gruppe zuerst für neue Teams. Danach kannst du hier Teams anlegen.',
  gameleader_settings_batch_team_create_warning:
    'Die Teams werden nummeriert: Fuchs1, Fuchs2 und so weiter. Sie lassen sich nicht wieder entfernen.',
  gameleader_settings_batch_team_creation: 'Mehrere Teams anlegen',
  gameleader_settings_batch_team_error: 'Nicht alle Teams wurden angelegt',
  gameleader_settings_batch_team_error_account:
    'Mit deinem Konto kannst du hier keine Teams anlegen. Melde dich mit dem Code für die Spielleitung dieser Gruppe an: Du bekommst ihn von der Person, die die Gruppe angelegt hat.',
  gameleader_settings_batch_team_error_full:
    'Für diese Gruppe sind weniger Teams geplant. Wer die Gruppe angelegt hat, kann mehr einplanen.',
  gameleader_settings_batch_team_error_taken: 'Einer der Namen ist schon vergeben.',
  gameleader_settings_batch_team_error_text: 'Prüfe deine Angaben und versuche es noch einmal.',
  gameleader_settings_batch_team_pincode: 'PIN',
  gameleader_settings_batch_team_pincode_error: 'Eine PIN hat 4 Ziffern.',
  gameleader_settings_batch_team_prefix: 'Teamname',
  gameleader_settings_batch_team_processing: 'Die Teams werden angelegt …',
  gameleader_settings_batch_team_quick_access: 'Jedem Team einen eigenen Zugangscode geben',
  gameleader_settings_batch_team_size: 'Spieler pro Team',
  gameleader_settings_batch_team_success: 'Die Teams sind bereit',
  gameleader_settings_batch_team_success_text: 'Lade die Teamzugänge herunter, um die PINs zu verteilen.',
  gameleader_settings_group_locked: 'Spieler können keine Teams anlegen',
  gameleader_settings_group_unlocked: 'Spieler können Teams anlegen',
  gameleader_settings_is_required: 'wird gebraucht',
  gameleader_settings_lock_team_creation: 'Für neue Teams schließen',
  gameleader_settings_unlock_team_creation: 'Für neue Teams öffnen',
  teamcreate_fields_email_helptext: 'name@example.com',
};
