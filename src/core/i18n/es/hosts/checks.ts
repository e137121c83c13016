import type { checks as keys } from '#core/i18n/en/hosts/checks.ts';

export const checks: Record<keyof typeof keys, string> = {
  gameleader_checks_answer: 'Respuesta',
  gameleader_checks_correct_buttontext: 'Aprobar',
  gameleader_checks_correctanswer: 'Esperada',
  gameleader_checks_empty_message: 'Nada que revisar. Las respuestas nuevas aparecen aquí solas.',
  gameleader_checks_incorrect_buttontext: 'Rechazar',
  gameleader_checks_last_try:
    'Era el último intento de <strong>__team__</strong>. Si lo rechazas, el equipo no podrá seguir aquí.',
  gameleader_checks_message_caption: 'Mensaje',
  gameleader_checks_message_placeholder: 'Opcional: unas palabras al equipo',
  gameleader_checks_of: 'de',
  gameleader_checks_photo_caption: 'Foto',
  gameleader_checks_question: 'Pregunta',
  gameleader_checks_question_caption: 'Pregunta',
  gameleader_checks_share_buttontext: 'Copiar enlace',
  gameleader_checks_share_caption: 'Enlace',
  gameleader_checks_share_link_copied: 'Enlace copiado',
  gameleader_checks_try: 'Intento',
  gameleader_checks_unlimited: 'ilimitado',
  gameleader_checks_verdict_error: 'Esto no ha llegado a __team__: __reason__',
  gameleader_checks_judged_already: 'Esta respuesta ya se había evaluado.',
  gameleader_checks_video_caption: 'Vídeo',
  gameleader_checks_view_photo_buttontext: 'Ver foto',
  gameleader_checks_view_video_buttontext: 'Ver vídeo',
};
