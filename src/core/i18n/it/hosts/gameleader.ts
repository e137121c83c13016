/*
 * Italian texts for hosts on mailing results, team codes and the main device of a team.
 */
import type { gameleader as keys } from '#core/i18n/en/hosts/gameleader.ts';

/**
 * Several keys also stand in `checks.ts`, `messages.ts` or `scores.ts` with the same wording, such
 * as `gameleader_checks_unlimited`; a change here has to be made there too, or the two differ.
 */
export const gameleader: Record<keyof typeof keys, string> = {
  gameleader_checks_unlimited: 'illimitato',
  gameleader_info_mail_media: 'Invia __what__ via e-mail',
  gameleader_messages_photo_sent_confirmation: 'Foto inviata a __recipient__',
  gameleader_scores_player_count: 'Giocatori',
  gameleader_send_score_warning_caption: 'Chi riceve un’e-mail con __what__?',
  gameleader_settings_batch_team_access_code: 'Codice della squadra',
  gameleader_settings_batch_team_pincode: 'PIN',
  gameleader_team_main_remove_warning_host:
    '__current__ non avrà più il dispositivo principale. Il prossimo telefono che si unisce prende il suo posto.',
  gameleader_team_main_switch_warning_host: 'Il dispositivo principale passa da __current__ a __name__.',
};
