import type { gameleader as keys } from '#core/i18n/en/hosts/gameleader.ts';

export const gameleader: Record<keyof typeof keys, string> = {
  gameleader_checks_unlimited: 'ilimitado',
  gameleader_info_mail_media: 'Enviar __what__ por correo',
  gameleader_messages_photo_sent_confirmation: 'Foto enviada a __recipient__',
  gameleader_scores_player_count: 'Jugadores',
  gameleader_send_score_warning_caption: '¿Quién recibe un correo con __what__?',
  gameleader_settings_batch_team_access_code: 'Código del equipo',
  gameleader_settings_batch_team_pincode: 'PIN',
  gameleader_team_main_remove_warning_host:
    '__current__ deja de tener el dispositivo principal. El próximo teléfono que se una ocupará su lugar.',
  gameleader_team_main_switch_warning_host: 'El dispositivo principal pasa de __current__ a __name__.',
};
