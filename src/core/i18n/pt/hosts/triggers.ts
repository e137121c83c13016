/*
 * Gives the Portuguese wording for firing triggers by hand, for one team or for all, and for
 * placing random locations. Questions come before the action, and confirmations or errors name the
 * team afterwards. The late texts ask again when there was no connection at the time of firing.
 */
import type { triggers as keys } from '#core/i18n/en/hosts/triggers.ts';

/**
 * The tests read __target_team__ as one name: their pattern runs from one double underscore to the
 * next, and the single one inside doesn't end it. The descriptions shown before firing hold strong
 * tags, while the reports that follow are plain text. “Às” before __time__ calls for a clock time.
 */
export const triggers: Record<keyof typeof keys, string> = {
  event_visibility_invisible: 'oculto',
  event_visibility_visible: 'visível',
  gameleader_all_teams_caption: 'Todas as equipas',
  gameleader_events_confirm_button: 'Sim, avançar',
  gameleader_events_confirm_cancel_button: 'Cancelar',
  gameleader_events_confirm_all_description:
    'Disparar <strong>__trigger__</strong> para <strong>todas as equipas</strong>?',
  gameleader_events_confirm_description: 'Disparar <strong>__trigger__</strong> para <strong>__team__</strong>?',
  gameleader_events_confirm_title: 'Tens a certeza?',
  gameleader_events_late_description:
    'Às __time__ não havia ligação para disparar <strong>__trigger__</strong> para <strong>__team__</strong>.',
  gameleader_events_late_title: 'Disparar agora?',
  gameleader_events_select_team_message: 'Escolhe primeiro uma equipa',
  gameleader_events_timer_confirmation: 'Temporizador iniciado para __target_team__',
  gameleader_events_timer_error: 'O temporizador não arrancou para __target_team__',
  gameleader_events_trigger_confirmation: 'Disparado para __target_team__',
  gameleader_events_trigger_error: 'Não funcionou para __target_team__',
  gameleader_map_fire_event: 'Disparar',
  gameleader_map_fire_event_context: 'Acontece de imediato para __team__, onde quer que a equipa esteja.',
  gameleader_no: 'Não',
  gameleader_random_place_button: 'Colocar',
  gameleader_random_place_confirm_description: 'Os locais aleatórios entram no mapa de __team__.',
  gameleader_random_replace_button: 'Recolocar',
  gameleader_random_replace_confirm_description: 'Os locais aleatórios de __team__ mudam de sítio.',
  gameleader_random_replace_description: 'Locais aleatórios',
  gameleader_random_replace_error: 'Não foi possível colocar os locais',
  gameleader_random_replace_success: 'Os locais estão colocados',
  gameleader_teamselection_caption: 'Equipa',
  gameleader_teamselection_none_message: 'Nenhuma equipa',
  gameleader_yes: 'Sim',
};
