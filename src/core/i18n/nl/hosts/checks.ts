import type { checks as keys } from '#core/i18n/en/hosts/checks.ts';

export const checks: Record<keyof typeof keys, string> = {
  gameleader_checks_answer: 'Antwoord',
  gameleader_checks_correct_buttontext: 'Goedkeuren',
  gameleader_checks_correctanswer: 'Verwacht',
  gameleader_checks_empty_message: 'Niets te controleren. Nieuwe antwoorden verschijnen hier vanzelf.',
  gameleader_checks_incorrect_buttontext: 'Afkeuren',
  gameleader_checks_last_try:
    'Dit was de laatste poging van <strong>__team__</strong>. Keur je die af, dan kan het team hier niet verder.',
  gameleader_checks_message_caption: 'Bericht',
  gameleader_checks_message_placeholder: 'Optioneel: een woord aan het team',
  gameleader_checks_of: 'van',
  gameleader_checks_photo_caption: 'Foto',
  gameleader_checks_question: 'Vraag',
  gameleader_checks_question_caption: 'Vraag',
  gameleader_checks_share_buttontext: 'Link kopiëren',
  gameleader_checks_share_caption: 'Link',
  gameleader_checks_share_link_copied: 'Link gekopieerd',
  gameleader_checks_try: 'Poging',
  gameleader_checks_unlimited: 'onbeperkt',
  gameleader_checks_verdict_error: 'Dat is niet aangekomen bij __team__: __reason__',
  gameleader_checks_judged_already: 'Dit antwoord was al beoordeeld.',
  gameleader_checks_video_caption: 'Video',
  gameleader_checks_view_photo_buttontext: 'Foto bekijken',
  gameleader_checks_view_video_buttontext: 'Video bekijken',
};
