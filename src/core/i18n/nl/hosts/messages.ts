import type { messages as keys } from '#core/i18n/en/hosts/messages.ts';

export const messages: Record<keyof typeof keys, string> = {
  gameleader_messages_new_helptext: 'Schrijf eerst iets aan __recipient__.',
  gameleader_messages_new_to_caption: 'Bericht aan __recipient__',
  gameleader_messages_photo_sent_confirmation: 'Foto verstuurd naar __recipient__',
  gameleader_messages_recipient_all_teams: 'alle teams',
  gameleader_messages_recipient_this_team: 'dit team',
  gameleader_messages_send_buttontext: 'Versturen',
  gameleader_messages_sent_confirmation: 'Bericht verstuurd naar __recipient__',
  gameleader_messages_sent_error: 'Het bericht is niet aangekomen bij __recipient__',
};
