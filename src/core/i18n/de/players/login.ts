import type { login as keys } from '#core/i18n/en/players/login.ts';

export const login: Record<keyof typeof keys, string> = {
  login_continue: 'Weiter',
  login_credentials_error: 'Das hat nicht geklappt. Stimmen Benutzername und Passwort?',
  login_ended: 'Du bist abgemeldet. Gib deinen Code ein, um weiterzumachen.',
  login_forgot_password: 'Passwort vergessen?',
  login_game_over: 'Dieses Spiel ist vorbei. Falls du noch gespielt hast, frag deine Spielleitung.',
  login_lobby_code: 'Spielcode',
  login_lobby_create: 'Neues Spiel starten',
  login_lobby_create_error: 'Dein neues Spiel ließ sich nicht öffnen. Versuch es noch einmal.',
  login_lobby_enter: 'Mitspielen',
  login_lobby_error: 'Die Anmeldung hat nicht geklappt. Versuch es noch einmal.',
  login_lobby_gone: 'Dieses Spiel wird hier nicht mehr angeboten.',
  login_lobby_heading: 'Hast du einen Spielcode?',
  login_lobby_invalid: 'Dieser Code ist zu kurz oder zu lang. Prüfe ihn und versuch es noch einmal.',
  login_lobby_missing: 'Zu diesem Code gibt es kein Spiel. Prüfe ihn und versuch es noch einmal.',
  login_lobby_none: 'Im Moment lässt sich hier kein Spiel starten.',
  login_lobby_other_ways: 'Ich habe einen Zugangscode oder Benutzernamen',
  login_lobby_regular_login: 'Mit Benutzername anmelden',
  login_no_role: 'Mit diesem Konto lässt sich zurzeit nichts öffnen. Auskunft gibt, wer es vergeben hat.',
  login_oauth_confirm: 'Ihr Buchungskonto ist verbunden. Sie können diese Seite schließen.',
  login_oauth_not_found:
    'Diese Verbindungsanfrage ist nicht mehr gültig. Beginnen Sie noch einmal in Ihrem Buchungskonto.',
  login_password: 'Passwort',
  login_qr_cancel: 'Abbrechen',
  login_qr_error: 'Dieser QR-Code hat nicht funktioniert. Versuch es noch einmal oder melde dich anders an.',
  login_qr_invalid_error: 'Mit diesem QR-Code kannst du dich nicht anmelden.',
  login_qr_scan_error:
    'Die Kamera ließ sich nicht öffnen. Erlaube dieser App den Zugriff in den Einstellungen deines Handys.',
  login_quick_access: 'Mit einem Code anmelden',
  login_quick_access_heading: 'Gib deinen Code mit 6 Zeichen ein',
  login_quick_access_missing:
    'Diesen Code kennen wir nicht, oder sein Spiel ist vorbei. Prüfe ihn und versuch es noch einmal.',
  login_sign_in: 'Anmelden',
  login_too_many_tries: 'Das waren zu viele Versuche. Ab __time__ Uhr geht es weiter.',
  login_username: 'Benutzername',
  login_username_email: 'Benutzername oder E-Mail-Adresse',
};
