import type { messages as keys } from '#core/i18n/en/hosts/messages.ts';

export const messages: Record<keyof typeof keys, string> = {
  gameleader_messages_new_helptext: 'Schreib zuerst etwas an __recipient__.',
  gameleader_messages_new_to_caption: 'Nachricht an __recipient__',
  gameleader_messages_photo_sent_confirmation: 'Foto an __recipient__ gesendet',
  gameleader_messages_recipient_all_teams: 'alle Teams',
  gameleader_messages_recipient_this_team: 'dieses Team',
  gameleader_messages_send_buttontext: 'Senden',
  gameleader_messages_sent_confirmation: 'Nachricht an __recipient__ gesendet',
  gameleader_messages_sent_error: 'Die Nachricht hat __recipient__ nicht erreicht',
};
