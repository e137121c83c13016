import type { common as keys } from '#core/i18n/en/players/common.ts';

export const common: Record<keyof typeof keys, string> = {
  and: 'y',
  back_linktext: 'Volver',
  choice_picker: 'Elige una opción',
  close: 'Cerrar',
  connection_error: 'Sin conexión en este momento',
  continue: 'Continuar',
  follow: 'Destino',
  language: 'Español',
  message: 'Mensaje',
  message_for: 'Mensaje para __for__',
  minute: 'minuto',
  minutes: 'minutos',
  multiple_choice_question: 'Pregunta de opciones',
  open_question: 'Pregunta abierta',
  photo_question: 'Reto de foto',
  privacy: 'Política de privacidad',
  seconds: 'segundos',
  take_property: 'Elige un equipo',
  update_required_caption: 'Toca actualizar',
  update_required_description:
    'Esta versión de la aplicación es demasiado antigua para continuar. Instala la última desde tu tienda de aplicaciones y vuelve.',
  video_question: 'Reto de vídeo',
};
