import type { group as keys } from '#core/i18n/en/hosts/group.ts';

export const group: Record<keyof typeof keys, string> = {
  gameleader_info_download: 'Descargar los accesos de los equipos',
  gameleader_info_download_media: 'Descargar fotos y vídeos',
  gameleader_info_game_code: 'Código del juego',
  gameleader_info_group_name: 'Grupo',
  gameleader_info_login: 'Cómo entran los jugadores',
  gameleader_info_media: 'Fotos y vídeos',
  gameleader_info_teams: 'Equipos',
  gameleader_settings_batch_team_amount: 'Número de equipos',
  gameleader_settings_batch_team_amount_error: 'Puedes crear 30 equipos a la vez.',
  gameleader_settings_batch_team_create: 'Crear equipos',
  gameleader_settings_batch_team_create_disabled:
    'Cierra primero el grupo a nuevos equipos. Después podrás crearlos aquí.',
  gameleader_settings_batch_team_create_warning:
    'Los equipos se numeran: Zorro 1, Zorro 2, etc. Después no se pueden quitar.',
  gameleader_settings_batch_team_creation: 'Crear varios equipos',
  gameleader_settings_batch_team_error: 'No se han creado todos los equipos',
  gameleader_settings_batch_team_error_taken: 'Uno de los nombres ya está en uso.',
  gameleader_settings_batch_team_error_text: 'Revisa los datos e inténtalo de nuevo.',
  gameleader_settings_batch_team_prefix: 'Nombre de los equipos',
  gameleader_settings_batch_team_processing: 'Creando los equipos…',
  gameleader_settings_batch_team_quick_access: 'Dar a cada equipo su código de acceso',
  gameleader_settings_batch_team_size: 'Jugadores por equipo',
  gameleader_settings_batch_team_success: 'Los equipos están listos',
  gameleader_settings_batch_team_success_text: 'Descarga los accesos de los equipos para repartir los PIN.',
  gameleader_settings_group_locked: 'Los jugadores no pueden crear equipos',
  gameleader_settings_group_unlocked: 'Los jugadores pueden crear equipos',
  gameleader_settings_is_required: 'es necesario',
  gameleader_settings_lock_team_creation: 'Cerrar a nuevos equipos',
  gameleader_settings_unlock_team_creation: 'Abrir a nuevos equipos',
  teamcreate_fields_email_helptext: 'nombre@example.com',
};
