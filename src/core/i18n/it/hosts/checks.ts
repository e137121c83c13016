/*
 * Italian texts with which a host judges the answers, photos and videos of teams: the labels, the
 * two verdicts, the link to share and the messages when a verdict does not get through.
 */
import type { checks as keys } from '#core/i18n/en/hosts/checks.ts';

/**
 * `gameleader_checks_last_try` has strong tags and so belongs with `i18n.markup`.
 * `gameleader_checks_verdict_error` ends in `__reason__` without a full stop, so a reason that is
 * a whole sentence brings its own. `di` is a bare word for between two numbers, as in `2 di 3`,
 * with `illimitato` for where there is no limit.
 */
export const checks: Record<keyof typeof keys, string> = {
  gameleader_checks_answer: 'Risposta',
  gameleader_checks_correct_buttontext: 'Approva',
  gameleader_checks_correctanswer: 'Risposta attesa',
  gameleader_checks_empty_message: 'Niente da verificare. Le nuove risposte appaiono qui da sole.',
  gameleader_checks_incorrect_buttontext: 'Rifiuta',
  gameleader_checks_last_try:
    'Era l’ultimo tentativo di <strong>__team__</strong>. Se lo rifiuti, la squadra qui non può andare avanti.',
  gameleader_checks_message_caption: 'Messaggio',
  gameleader_checks_message_placeholder: 'Facoltativo: due parole alla squadra',
  gameleader_checks_of: 'di',
  gameleader_checks_photo_caption: 'Foto',
  gameleader_checks_question: 'Domanda',
  gameleader_checks_question_caption: 'Domanda',
  gameleader_checks_share_buttontext: 'Copia link',
  gameleader_checks_share_caption: 'Link',
  gameleader_checks_share_link_copied: 'Link copiato',
  gameleader_checks_try: 'Tentativo',
  gameleader_checks_unlimited: 'illimitato',
  gameleader_checks_verdict_error: 'Non è arrivato a __team__: __reason__',
  gameleader_checks_judged_already: 'Questa risposta era già stata valutata.',
  gameleader_checks_video_caption: 'Video',
  gameleader_checks_view_photo_buttontext: 'Guarda la foto',
  gameleader_checks_view_video_buttontext: 'Guarda il video',
};
