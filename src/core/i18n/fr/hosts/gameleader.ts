import type { gameleader as keys } from '#core/i18n/en/hosts/gameleader.ts';

export const gameleader: Record<keyof typeof keys, string> = {
  gameleader_checks_unlimited: 'illimité',
  gameleader_info_mail_media: 'Envoyer par e-mail : __what__',
  gameleader_messages_photo_sent_confirmation: 'Photo envoyée à __recipient__',
  gameleader_scores_player_count: 'Joueurs',
  gameleader_send_score_warning_caption: 'Qui reçoit un e-mail avec __what__ ?',
  gameleader_settings_batch_team_access_code: 'Code d’équipe',
  gameleader_settings_batch_team_pincode: 'Code PIN',
  gameleader_team_main_remove_warning_host:
    '__current__ n’aura plus l’appareil principal. Le prochain téléphone qui rejoint l’équipe prendra le relais.',
  gameleader_team_main_switch_warning_host: 'L’appareil principal passe de __current__ à __name__.',
};
