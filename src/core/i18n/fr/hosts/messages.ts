import type { messages as keys } from '#core/i18n/en/hosts/messages.ts';

export const messages: Record<keyof typeof keys, string> = {
  gameleader_messages_new_helptext: 'Écrivez d’abord quelque chose à __recipient__.',
  gameleader_messages_new_to_caption: 'Message à __recipient__',
  gameleader_messages_photo_sent_confirmation: 'Photo envoyée à __recipient__',
  gameleader_messages_recipient_all_teams: 'toutes les équipes',
  gameleader_messages_recipient_this_team: 'cette équipe',
  gameleader_messages_send_buttontext: 'Envoyer',
  gameleader_messages_sent_confirmation: 'Message envoyé à __recipient__',
  gameleader_messages_sent_error: 'Le message n’est pas arrivé à __recipient__',
};
