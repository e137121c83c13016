/*
 * General Italian words for players: buttons, units of time, kinds of question and notices.
 */
import type { common as keys } from '#core/i18n/en/players/common.ts';

/**
 * `minuto` and `minuti` are chosen by whoever shows the number; for seconds there is just the
 * plural. `message_for` turns `Volpi` under the name `for` into `Messaggio per Volpi`.
 */
export const common: Record<keyof typeof keys, string> = {
  and: 'e',
  back_linktext: 'Indietro',
  choice_picker: 'Fai la tua scelta',
  close: 'Chiudi',
  connection_error: 'Nessuna connessione al momento',
  continue: 'Continua',
  follow: 'Destinazione',
  language: 'Italiano',
  message: 'Messaggio',
  message_for: 'Messaggio per __for__',
  minute: 'minuto',
  minutes: 'minuti',
  multiple_choice_question: 'Scelta multipla',
  open_question: 'Domanda aperta',
  photo_question: 'Sfida fotografica',
  privacy: 'Informativa sulla privacy',
  seconds: 'secondi',
  take_property: 'Scegli una squadra',
  update_required_caption: 'È ora di aggiornare',
  update_required_description:
    'Questa versione dell’app è troppo vecchia per continuare. Installa la più recente dal tuo store e torna qui.',
  video_question: 'Sfida video',
};
