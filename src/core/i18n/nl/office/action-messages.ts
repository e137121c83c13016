import type { actionMessages as keys } from '#core/i18n/en/office/action-messages.ts';

export const actionMessages: Record<keyof typeof keys, string> = {
  admin_link_URL: 'Adres van een link',
  admin_link_text: 'Tekst van de link',
  admin_link_text_error_text: 'Vul de tekst van de link in deze taal in.',
  admin_max_time_message: 'Tijd om te lezen',
  admin_page_add: 'Pagina toevoegen',
  admin_page_add_after: 'Na deze pagina',
  admin_page_add_end: 'Aan het eind',
  admin_page_add_location: 'Waar komt de nieuwe pagina?',
  admin_page_number: 'Pagina __number__',
  admin_sendmessage_button: 'Tekst van de knop',
  admin_sendmessage_error_text: 'Vul het bericht in deze taal in.',
  admin_sendmessage_read_confirmation: 'Komt binnen',
  admin_sendmessage_read_confirmation_assignment: 'als opdracht: het team bevestigt het',
  admin_sendmessage_read_confirmation_chat: 'in de chat',
  admin_sendmessage_to_all: 'Elk team',
  admin_sendmessage_to_caption: 'Gaat naar',
  admin_sendmessage_to_user: 'Alleen dit team',
  admin_sticky: 'Blijft bij de hand',
  admin_sticky_caption: 'Spelers kunnen het later weer openen',
};
