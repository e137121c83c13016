/*
 * Gives the Dutch wording for buttons, captions and notices in the players' interface. The English
 * list serves as a type alone, so its keys bind this one at compile time.
 */
import type { common as keys } from '#core/i18n/en/players/common.ts';

/**
 * Tests expect “Sluiten” for close, and “verbinding” within connection_error, which also stands in
 * for a browser's “Failed to fetch”.
 */
export const common: Record<keyof typeof keys, string> = {
  and: 'en',
  back_linktext: 'Terug',
  choice_picker: 'Maak je keuze',
  close: 'Sluiten',
  connection_error: 'Even geen verbinding',
  continue: 'Verder',
  follow: 'Bestemming',
  language: 'Nederlands',
  message: 'Bericht',
  message_for: 'Bericht aan __for__',
  minute: 'minuut',
  minutes: 'minuten',
  multiple_choice_question: 'Meerkeuzevraag',
  open_question: 'Open vraag',
  photo_question: 'Foto-opdracht',
  privacy: 'Privacyverklaring',
  seconds: 'seconden',
  take_property: 'Kies een team',
  update_required_caption: 'Tijd voor een update',
  update_required_description:
    'Deze versie van de app is te oud om verder te gaan. Installeer de nieuwste uit je appstore en kom terug.',
  video_question: 'Video-opdracht',
};
