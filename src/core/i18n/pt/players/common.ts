/*
 * Supplies general Portuguese texts for the players' interface, from buttons to the notice that
 * the app is too old. Typed by the English keys, it can neither lack one nor add one.
 */
import type { common as keys } from '#core/i18n/en/players/common.ts';

/**
 * The text of follow is a noun, “Destino”, and language holds the language's own name, so neither
 * renders its key word for word.
 */
export const common: Record<keyof typeof keys, string> = {
  and: 'e',
  back_linktext: 'Voltar',
  choice_picker: 'Faz a tua escolha',
  close: 'Fechar',
  connection_error: 'Sem ligação neste momento',
  continue: 'Continuar',
  follow: 'Destino',
  language: 'Português',
  message: 'Mensagem',
  message_for: 'Mensagem para __for__',
  minute: 'minuto',
  minutes: 'minutos',
  multiple_choice_question: 'Escolha múltipla',
  open_question: 'Pergunta aberta',
  photo_question: 'Desafio de fotografia',
  privacy: 'Política de privacidade',
  seconds: 'segundos',
  take_property: 'Escolhe uma equipa',
  update_required_caption: 'Hora de atualizar',
  update_required_description:
    'Esta versão da aplicação é demasiado antiga para continuar. Instala a mais recente a partir da tua loja de aplicações e volta.',
  video_question: 'Desafio de vídeo',
};
