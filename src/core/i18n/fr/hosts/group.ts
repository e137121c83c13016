import type { group as keys } from '#core/i18n/en/hosts/group.ts';

export const group: Record<keyof typeof keys, string> = {
  gameleader_info_download: 'Télécharger les accès des équipes',
  gameleader_info_download_media: 'Télécharger les photos et vidéos',
  gameleader_info_game_code: 'Code du jeu',
  gameleader_info_group_name: 'Groupe',
  gameleader_info_login: 'Comment les joueurs entrent',
  gameleader_info_media: 'Photos et vidéos',
  gameleader_info_teams: 'Équipes',
  gameleader_settings_batch_team_amount: 'Nombre d’équipes',
  gameleader_settings_batch_team_amount_error: 'Vous pouvez créer 30 équipes à la fois.',
  gameleader_settings_batch_team_create: 'Créer les équipes',
  gameleader_settings_batch_team_create_disabled:
    'Fermez d’abord le groupe aux nouvelles équipes. Vous pourrez ensuite en créer ici.',
  gameleader_settings_batch_team_create_warning:
    'Les équipes sont numérotées : Renard 1, Renard 2, etc. Elles ne peuvent plus être retirées.',
  gameleader_settings_batch_team_creation: 'Créer plusieurs équipes',
  gameleader_settings_batch_team_error: 'Toutes les équipes n’ont pas été créées',
  gameleader_settings_batch_team_error_taken: 'L’un des noms est déjà pris.',
  gameleader_settings_batch_team_error_text: 'Vérifiez vos données et réessayez.',
  gameleader_settings_batch_team_prefix: 'Nom des équipes',
  gameleader_settings_batch_team_processing: 'Création des équipes…',
  gameleader_settings_batch_team_quick_access: 'Donner à chaque équipe son code d’accès',
  gameleader_settings_batch_team_size: 'Joueurs par équipe',
  gameleader_settings_batch_team_success: 'Les équipes sont prêtes',
  gameleader_settings_batch_team_success_text: 'Téléchargez les accès des équipes pour distribuer les codes PIN.',
  gameleader_settings_group_locked: 'Les joueurs ne peuvent pas créer d’équipe',
  gameleader_settings_group_unlocked: 'Les joueurs peuvent créer des équipes',
  gameleader_settings_is_required: 'est nécessaire',
  gameleader_settings_lock_team_creation: 'Fermer aux nouvelles équipes',
  gameleader_settings_unlock_team_creation: 'Ouvrir aux nouvelles équipes',
  teamcreate_fields_email_helptext: 'nom@example.com',
};
