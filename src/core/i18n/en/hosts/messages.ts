export const messages = {
  gameleader_messages_new_helptext: 'Write something to __recipient__ first.',
  gameleader_messages_new_to_caption: 'Message to __recipient__',
  gameleader_messages_photo_sent_confirmation: 'Photo sent to __recipient__',
  gameleader_messages_recipient_all_teams: 'all teams',
  gameleader_messages_recipient_this_team: 'this team',
  gameleader_messages_send_buttontext: 'Send',
  gameleader_messages_sent_confirmation: 'Message sent to __recipient__',
  gameleader_messages_sent_error: 'The message did not reach __recipient__',
} as const;
