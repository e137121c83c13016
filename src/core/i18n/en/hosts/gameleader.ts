export const gameleader = {
  gameleader_checks_unlimited: 'unlimited',
  gameleader_info_mail_media: 'Email __what__',
  gameleader_messages_photo_sent_confirmation: 'Photo sent to __recipient__',
  gameleader_scores_player_count: 'Players',
  gameleader_send_score_warning_caption: 'Who gets an email with __what__?',
  gameleader_settings_batch_team_access_code: 'Team code',
  gameleader_settings_batch_team_pincode: 'PIN',
  gameleader_team_main_remove_warning_host:
    '__current__ no longer carries the main device. The next phone that joins the team takes over.',
  gameleader_team_main_switch_warning_host: 'The main device goes from __current__ to __name__.',
} as const;
