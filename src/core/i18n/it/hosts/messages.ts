/*
 * Italian texts for writing to one team or all of them and for telling whether it arrived.
 */
import type { messages as keys } from '#core/i18n/en/hosts/messages.ts';

/**
 * The two recipient texts start in lower case and without an article, so they fit after `a`:
 * `Messaggio inviato a tutte le squadre`.
 */
export const messages: Record<keyof typeof keys, string> = {
  gameleader_messages_new_helptext: 'Scrivi prima qualcosa a __recipient__.',
  gameleader_messages_new_to_caption: 'Messaggio a __recipient__',
  gameleader_messages_photo_sent_confirmation: 'Foto inviata a __recipient__',
  gameleader_messages_recipient_all_teams: 'tutte le squadre',
  gameleader_messages_recipient_this_team: 'questa squadra',
  gameleader_messages_send_buttontext: 'Invia',
  gameleader_messages_sent_confirmation: 'Messaggio inviato a __recipient__',
  gameleader_messages_sent_error: 'Il messaggio non è arrivato a __recipient__',
};
