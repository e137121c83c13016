import type { checks as keys } from '#core/i18n/en/hosts/checks.ts';

export const checks: Record<keyof typeof keys, string> = {
  gameleader_checks_answer: 'Réponse',
  gameleader_checks_correct_buttontext: 'Valider',
  gameleader_checks_correctanswer: 'Attendue',
  gameleader_checks_empty_message: 'Rien à vérifier. Les nouvelles réponses apparaissent ici d’elles-mêmes.',
  gameleader_checks_incorrect_buttontext: 'Refuser',
  gameleader_checks_last_try:
    'C’était le dernier essai de <strong>__team__</strong>. Si vous le refusez, l’équipe ne pourra pas continuer ici.',
  gameleader_checks_message_caption: 'Message',
  gameleader_checks_message_placeholder: 'Facultatif : un mot pour l’équipe',
  gameleader_checks_of: 'sur',
  gameleader_checks_photo_caption: 'Photo',
  gameleader_checks_question: 'Question',
  gameleader_checks_question_caption: 'Question',
  gameleader_checks_share_buttontext: 'Copier le lien',
  gameleader_checks_share_caption: 'Lien',
  gameleader_checks_share_link_copied: 'Lien copié',
  gameleader_checks_try: 'Essai',
  gameleader_checks_unlimited: 'illimité',
  gameleader_checks_verdict_error: 'Cela n’est pas arrivé chez __team__ : __reason__',
  gameleader_checks_judged_already: 'Cette réponse avait déjà été jugée.',
  gameleader_checks_video_caption: 'Vidéo',
  gameleader_checks_view_photo_buttontext: 'Voir la photo',
  gameleader_checks_view_video_buttontext: 'Voir la vidéo',
};
