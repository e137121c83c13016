import type { messages as keys } from '#core/i18n/en/hosts/messages.ts';

export const messages: Record<keyof typeof keys, string> = {
  gameleader_messages_new_helptext: 'Escribe primero algo a __recipient__.',
  gameleader_messages_new_to_caption: 'Mensaje a __recipient__',
  gameleader_messages_photo_sent_confirmation: 'Foto enviada a __recipient__',
  gameleader_messages_recipient_all_teams: 'todos los equipos',
  gameleader_messages_recipient_this_team: 'este equipo',
  gameleader_messages_send_buttontext: 'Enviar',
  gameleader_messages_sent_confirmation: 'Mensaje enviado a __recipient__',
  gameleader_messages_sent_error: 'El mensaje no ha llegado a __recipient__',
};
