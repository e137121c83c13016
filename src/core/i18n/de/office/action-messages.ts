import type { actionMessages as keys } from '#core/i18n/en/office/action-messages.ts';

export const actionMessages: Record<keyof typeof keys, string> = {
  admin_link_URL: 'Adresse eines Links',
  admin_link_text: 'Text des Links',
  admin_link_text_error_text: 'Geben Sie den Text des Links in dieser Sprache ein.',
  admin_max_time_message: 'Zeit zum Lesen',
  admin_page_add: 'Seite hinzufügen',
  admin_page_add_after: 'Nach dieser Seite',
  admin_page_add_end: 'Am Ende',
  admin_page_add_location: 'Wohin kommt die neue Seite?',
  admin_page_number: 'Seite __number__',
  admin_sendmessage_button: 'Text des Knopfes',
  admin_sendmessage_error_text: 'Geben Sie die Nachricht in dieser Sprache ein.',
  admin_sendmessage_read_confirmation: 'Kommt an',
  admin_sendmessage_read_confirmation_assignment: 'als Aufgabe: das Team bestätigt sie',
  admin_sendmessage_read_confirmation_chat: 'im Chat',
  admin_sendmessage_to_all: 'Jedes Team',
  admin_sendmessage_to_caption: 'Geht an',
  admin_sendmessage_to_user: 'Nur dieses Team',
  admin_sticky: 'Bleibt zur Hand',
  admin_sticky_caption: 'Spieler können sie später wieder öffnen',
};
