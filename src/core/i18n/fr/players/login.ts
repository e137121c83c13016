/*
 * French texts for getting in: with a username, a game code, a personal code or a QR code, along
 * with the reasons why that can fail. A game code of the wrong length and one that matches no game
 * have separate texts, so the player learns which of the two it was.
 */
import type { login as keys } from '#core/i18n/en/players/login.ts';

/**
 * `login_too_many_tries` is the only text with a value. It puts `__time__` after `à partir de`, so
 * a bare time fits: `14:30` gives `à partir de 14:30.` The apostrophes are typographic ones; a
 * straight one would end the single-quoted string unless it is escaped.
 */
export const login: Record<keyof typeof keys, string> = {
  login_continue: 'Continuer',
  login_credentials_error: 'Connexion impossible. Vérifiez votre nom d’utilisateur et votre mot de passe.',
  login_forgot_password: 'Mot de passe oublié ?',
  login_game_over: 'Cette partie est terminée. Si vous étiez encore en train de jouer, demandez à votre animateur.',
  login_lobby_code: 'Code de la partie',
  login_lobby_create: 'Créer une nouvelle partie',
  login_lobby_create_error: 'Votre nouvelle partie n’a pas pu s’ouvrir. Réessayez.',
  login_lobby_enter: 'Rejoindre la partie',
  login_lobby_error: 'La connexion a échoué. Réessayez.',
  login_lobby_heading: 'Vous avez un code de partie ?',
  login_lobby_invalid: 'Ce code est trop court ou trop long. Vérifiez-le et réessayez.',
  login_lobby_missing: 'Aucune partie ne correspond à ce code. Vérifiez-le et réessayez.',
  login_lobby_regular_login: 'Se connecter avec un nom d’utilisateur',
  login_no_role: 'Ce compte ne donne accès à rien pour le moment. Adressez-vous à la personne qui vous l’a donné.',
  login_oauth_confirm: 'Votre compte de réservation est connecté. Vous pouvez fermer cette page.',
  login_oauth_not_found:
    'Cette demande de connexion n’est plus valable. Recommencez depuis votre compte de réservation.',
  login_password: 'Mot de passe',
  login_qr_cancel: 'Annuler',
  login_qr_error: 'Ce QR code n’a pas fonctionné. Réessayez ou connectez-vous autrement.',
  login_qr_invalid_error: 'Ce QR code ne permet pas de se connecter.',
  login_qr_scan_error:
    'L’appareil photo ne s’est pas ouvert. Autorisez l’application à l’utiliser dans les réglages de votre téléphone.',
  login_quick_access: 'Se connecter avec un code',
  login_quick_access_heading: 'Saisissez votre code à 6 caractères',
  login_quick_access_missing: 'Ce code est inconnu. Vérifiez-le et réessayez.',
  login_sign_in: 'Se connecter',
  login_too_many_tries: 'Il y a eu trop d’essais. Vous pourrez réessayer à partir de __time__.',
  login_username: 'Nom d’utilisateur',
  login_username_email: 'Nom d’utilisateur ou adresse e-mail',
};
