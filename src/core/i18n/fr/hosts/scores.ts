import type { scores as keys } from '#core/i18n/en/hosts/scores.ts';

export const scores: Record<keyof typeof keys, string> = {
  gameleader_scores_footer_link_context: '.',
  gameleader_scores_footer_link_text: 'Les afficher toutes',
  gameleader_scores_footer_text: 'Voici les __count__ premières places.',
  gameleader_scores_player_count: 'Joueurs',
  gameleader_team_email: 'E-mail',
  gameleader_team_main: 'Appareil principal',
  gameleader_team_main_remove_warning_host:
    '__current__ n’aura plus l’appareil principal. Le prochain téléphone qui rejoint l’équipe prendra le relais.',
  gameleader_team_main_switch: 'Changer d’appareil principal',
  gameleader_team_main_switch_warning_host: 'L’appareil principal passe de __current__ à __name__.',
  gameleader_team_phone: 'Téléphone',
};
