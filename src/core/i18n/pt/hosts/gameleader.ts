/*
 * Gives the Portuguese wording for mailing results, team access codes and a change of main device.
 * index.ts spreads these texts last, so they win over an equal key in the parts before.
 */
import type { gameleader as keys } from '#core/i18n/en/hosts/gameleader.ts';

/**
 * The test sorts value names, so it is up to the translator to keep __current__ as the present
 * holder and __name__ as the next.
 */
export const gameleader: Record<keyof typeof keys, string> = {
  gameleader_checks_unlimited: 'ilimitado',
  gameleader_info_mail_media: 'Enviar __what__ por e-mail',
  gameleader_messages_photo_sent_confirmation: 'Fotografia enviada a __recipient__',
  gameleader_scores_player_count: 'Jogadores',
  gameleader_send_score_warning_caption: 'Quem recebe um e-mail com __what__?',
  gameleader_settings_batch_team_access_code: 'Código da equipa',
  gameleader_settings_batch_team_pincode: 'PIN',
  gameleader_team_main_remove_warning_host:
    '__current__ deixa de ter o aparelho principal. O próximo telemóvel a entrar na equipa fica no seu lugar.',
  gameleader_team_main_switch_warning_host: 'O aparelho principal passa de __current__ para __name__.',
};
