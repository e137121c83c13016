import type { gameleader as keys } from '#core/i18n/en/hosts/gameleader.ts';

export const gameleader: Record<keyof typeof keys, string> = {
  gameleader_checks_unlimited: 'onbeperkt',
  gameleader_info_mail_media: 'Mail __what__',
  gameleader_messages_photo_sent_confirmation: 'Foto verstuurd naar __recipient__',
  gameleader_scores_player_count: 'Spelers',
  gameleader_send_score_warning_caption: 'Wie krijgt een e-mail met __what__?',
  gameleader_settings_batch_team_access_code: 'Teamcode',
  gameleader_settings_batch_team_pincode: 'Pincode',
  gameleader_team_main_remove_warning_host:
    '__current__ heeft dan niet meer het hoofdtoestel. De volgende telefoon die zich aansluit, neemt het over.',
  gameleader_team_main_switch_warning_host: 'Het hoofdtoestel gaat van __current__ naar __name__.',
};
