/*
 * Italian texts for getting into a game or an account by username, code or QR code, and for what
 * stands in the way. The failures are told apart so that each can say what to do next: check the
 * code, try again, allow the camera or ask someone.
 */
import type { login as keys } from '#core/i18n/en/players/login.ts';

/**
 * `__time__` follows `dalle`, which already holds the article, so the value is just the time:
 * `14:30` gives `Potrai riprovare dalle 14:30.` The 6 in `login_quick_access_heading` is fixed
 * text, so another code length means a new sentence here and in the other languages.
 */
export const login: Record<keyof typeof keys, string> = {
  login_continue: 'Continua',
  login_credentials_error: 'Accesso non riuscito. Controlla nome utente e password.',
  login_forgot_password: 'Password dimenticata?',
  login_game_over: 'Questo gioco è finito. Se stavi ancora giocando, chiedi a chi conduce il gioco.',
  login_lobby_code: 'Codice del gioco',
  login_lobby_create: 'Inizia un nuovo gioco',
  login_lobby_create_error: 'Non è stato possibile aprire il nuovo gioco. Riprova.',
  login_lobby_enter: 'Partecipa',
  login_lobby_error: 'Accesso non riuscito. Riprova.',
  login_lobby_heading: 'Hai un codice del gioco?',
  login_lobby_invalid: 'Questo codice è troppo corto o troppo lungo. Controllalo e riprova.',
  login_lobby_missing: 'Nessun gioco ha questo codice. Controllalo e riprova.',
  login_lobby_regular_login: 'Accedi con un nome utente',
  login_no_role: 'Al momento questo account non dà accesso a nulla. Chiedi a chi te l’ha dato.',
  login_oauth_confirm: 'Il tuo account di prenotazione è collegato. Puoi chiudere questa pagina.',
  login_oauth_not_found:
    'Questa richiesta di collegamento non è più valida. Ricomincia dal tuo account di prenotazione.',
  login_password: 'Password',
  login_qr_cancel: 'Annulla',
  login_qr_error: 'Questo codice QR non ha funzionato. Riprova o accedi in un altro modo.',
  login_qr_invalid_error: 'Con questo codice QR non puoi accedere.',
  login_qr_scan_error:
    'La fotocamera non si è aperta. Consenti l’accesso a questa app nelle impostazioni del telefono.',
  login_quick_access: 'Accedi con un codice',
  login_quick_access_heading: 'Inserisci il tuo codice di 6 caratteri',
  login_quick_access_missing: 'Non conosciamo questo codice. Controllalo e riprova.',
  login_sign_in: 'Accedi',
  login_too_many_tries: 'Ci sono stati troppi tentativi. Potrai riprovare dalle __time__.',
  login_username: 'Nome utente',
  login_username_email: 'Nome utente o indirizzo e-mail',
};
