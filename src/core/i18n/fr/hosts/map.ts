import type { map as keys } from '#core/i18n/en/hosts/map.ts';

export const map: Record<keyof typeof keys, string> = {
  gameleader_map_can_see_others: 'Voit les autres équipes',
  gameleader_map_center: 'Revenir au centre',
  gameleader_map_for: 'Actions de',
  gameleader_map_move_confirm_description:
    'Déplacer <strong>__trigger__</strong> ici pour <strong>toutes les équipes</strong> ?',
  gameleader_map_move_triggers: 'Déplacer les actions',
  gameleader_map_own_position: 'Suivre ma position',
  gameleader_map_select_to_display: 'On ne sait pas encore où est cette équipe',
  gameleader_team_invisible: 'Invisible pour les autres équipes',
};
