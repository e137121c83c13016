import type { gameleader as keys } from '#core/i18n/en/hosts/gameleader.ts';

export const gameleader: Record<keyof typeof keys, string> = {
  gameleader_checks_unlimited: 'unbegrenzt',
  gameleader_info_mail_media: '__what__ per E-Mail senden',
  gameleader_messages_photo_sent_confirmation: 'Foto an __recipient__ gesendet',
  gameleader_scores_player_count: 'Spieler',
  gameleader_send_score_warning_caption: 'An wen gehen __what__ per E-Mail?',
  gameleader_settings_batch_team_access_code: 'Teamcode',
  gameleader_settings_batch_team_pincode: 'PIN',
  gameleader_team_main_remove_warning_host:
    '__current__ hat dann nicht mehr das Hauptgerät. Das nächste Handy, das dazukommt, übernimmt.',
  gameleader_team_main_switch_warning_host: 'Das Hauptgerät geht von __current__ an __name__.',
};
