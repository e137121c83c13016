/*
 * General French words for players: buttons, units of time, kinds of question, and the notices
 * about connection and updates.
 */
import type { common as keys } from '#core/i18n/en/players/common.ts';

/**
 * `message_for` takes its value under the name `for`: `Renards` gives `Message pour Renards`.
 * `language` holds the name of this language itself, so it differs per language by content and not
 * just by translation.
 */
export const common: Record<keyof typeof keys, string> = {
  and: 'et',
  back_linktext: 'Retour',
  choice_picker: 'Faites votre choix',
  close: 'Fermer',
  connection_error: 'Pas de connexion pour le moment',
  continue: 'Continuer',
  follow: 'Destination',
  language: 'Français',
  message: 'Message',
  message_for: 'Message pour __for__',
  minute: 'minute',
  minutes: 'minutes',
  multiple_choice_question: 'Question à choix multiple',
  open_question: 'Question ouverte',
  photo_question: 'Défi photo',
  privacy: 'Politique de confidentialité',
  seconds: 'secondes',
  take_property: 'Choisissez une équipe',
  update_required_caption: 'Une mise à jour s’impose',
  update_required_description:
    'Cette version de l’application est trop ancienne pour continuer. Installez la dernière depuis votre boutique d’applications, puis revenez.',
  video_question: 'Défi vidéo',
};
