import type { checks as keys } from '#core/i18n/en/hosts/checks.ts';

export const checks: Record<keyof typeof keys, string> = {
  gameleader_checks_answer: 'Antwort',
  gameleader_checks_correct_buttontext: 'Richtig',
  gameleader_checks_correctanswer: 'Erwartet',
  gameleader_checks_empty_message: 'Nichts zu prüfen. Neue Antworten erscheinen hier von selbst.',
  gameleader_checks_incorrect_buttontext: 'Falsch',
  gameleader_checks_last_try:
    'Das war der letzte Versuch von <strong>__team__</strong>. Mit „Falsch“ kommt das Team hier nicht weiter.',
  gameleader_checks_message_caption: 'Nachricht',
  gameleader_checks_message_placeholder: 'Freiwillig: ein Wort an das Team',
  gameleader_checks_of: 'von',
  gameleader_checks_photo_caption: 'Foto',
  gameleader_checks_question: 'Frage',
  gameleader_checks_question_caption: 'Frage',
  gameleader_checks_share_buttontext: 'Link kopieren',
  gameleader_checks_share_caption: 'Link',
  gameleader_checks_share_link_copied: 'Link kopiert',
  gameleader_checks_try: 'Versuch',
  gameleader_checks_unlimited: 'unbegrenzt',
  gameleader_checks_verdict_error: 'Das ist bei __team__ nicht angekommen: __reason__',
  gameleader_checks_judged_already: 'Diese Antwort war schon bewertet.',
  gameleader_checks_video_caption: 'Video',
  gameleader_checks_view_photo_buttontext: 'Foto ansehen',
  gameleader_checks_view_video_buttontext: 'Video ansehen',
};
