/*
 * Gives the Portuguese wording for judging teams' answers: the answer beside the expected one,
 * approval or rejection, and photos, videos and links. The texts join other host texts in
 * index.ts, which is the module loaded on demand.
 */
import type { checks as keys } from '#core/i18n/en/hosts/checks.ts';

/**
 * gameleader_checks_last_try has strong tags around __team__, so it has to be shown as HTML.
 * gameleader_checks_unlimited is a key in gameleader.ts too, and the text from there wins in the
 * merge.
 */
export const checks: Record<keyof typeof keys, string> = {
  gameleader_checks_answer: 'Resposta',
  gameleader_checks_correct_buttontext: 'Aprovar',
  gameleader_checks_correctanswer: 'Esperada',
  gameleader_checks_empty_message: 'Nada a verificar. As novas respostas aparecem aqui automaticamente.',
  gameleader_checks_incorrect_buttontext: 'Rejeitar',
  gameleader_checks_last_try:
    'Era a última tentativa de <strong>__team__</strong>. Se a rejeitares, a equipa não pode continuar aqui.',
  gameleader_checks_message_caption: 'Mensagem',
  gameleader_checks_message_placeholder: 'Opcional: uma palavra à equipa',
  gameleader_checks_of: 'de',
  gameleader_checks_photo_caption: 'Foto',
  gameleader_checks_question: 'Pergunta',
  gameleader_checks_question_caption: 'Pergunta',
  gameleader_checks_share_buttontext: 'Copiar ligação',
  gameleader_checks_share_caption: 'Ligação',
  gameleader_checks_share_link_copied: 'Ligação copiada',
  gameleader_checks_try: 'Tentativa',
  gameleader_checks_unlimited: 'ilimitado',
  gameleader_checks_verdict_error: 'Isto não chegou a __team__: __reason__',
  gameleader_checks_judged_already: 'Esta resposta já tinha sido avaliada.',
  gameleader_checks_video_caption: 'Vídeo',
  gameleader_checks_view_photo_buttontext: 'Ver foto',
  gameleader_checks_view_video_buttontext: 'Ver vídeo',
};
