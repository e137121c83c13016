import type { common as keys } from '#core/i18n/en/players/common.ts';

export const common: Record<keyof typeof keys, string> = {
  and: 'und',
  back_linktext: 'Zurück',
  choice_picker: 'Triff deine Wahl',
  close: 'Schließen',
  connection_error: 'Gerade keine Verbindung',
  continue: 'Weiter',
  follow: 'Ziel',
  language: 'Deutsch',
  message: 'Nachricht',
  message_for: 'Nachricht an __for__',
  minute: 'Minute',
  minutes: 'Minuten',
  multiple_choice_question: 'Auswahlfrage',
  open_question: 'Offene Frage',
  photo_question: 'Fotoaufgabe',
  privacy: 'Datenschutzerklärung',
  seconds: 'Sekunden',
  take_property: 'Wähle ein Team',
  update_required_caption: 'Zeit für ein Update',
  update_required_description:
    'Diese Version der App ist zu alt, um weiterzumachen. Installiere die neueste aus deinem App-Store und komm zurück.',
  video_question: 'Videoaufgabe',
};
