/*
 * Gives the Portuguese wording for writing to teams and for telling whether a message got there.
 */
import type { messages as keys } from '#core/i18n/en/hosts/messages.ts';

/**
 * Recipients are in lower case and without a preposition, as the sentences supply it: “Mensagem
 * enviada a __recipient__” becomes “Mensagem enviada a todas as equipas”.
 */
export const messages: Record<keyof typeof keys, string> = {
  gameleader_messages_new_helptext: 'Escreve primeiro algo a __recipient__.',
  gameleader_messages_new_to_caption: 'Mensagem a __recipient__',
  gameleader_messages_photo_sent_confirmation: 'Fotografia enviada a __recipient__',
  gameleader_messages_recipient_all_teams: 'todas as equipas',
  gameleader_messages_recipient_this_team: 'esta equipa',
  gameleader_messages_send_buttontext: 'Enviar',
  gameleader_messages_sent_confirmation: 'Mensagem enviada a __recipient__',
  gameleader_messages_sent_error: 'A mensagem não chegou a __recipient__',
};
