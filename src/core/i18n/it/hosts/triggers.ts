/*
 * Italian texts for starting triggers and timers, for one team or all, and for placing random
 * locations. Each action has its question, its button and its messages for success and failure
 * under separate keys, so a new verb has to be changed in all of them. The value type is plain
 * `string`, which leaves the placeholders to whoever edits the text.
 */
import type { triggers as keys } from '#core/i18n/en/hosts/triggers.ts';

/**
 * With `Ponte` as trigger and `Volpi` as team, the confirmation asks whether to start `Ponte` for
 * `Volpi`, both in bold, provided the text is read with its markup. `__time__` follows `Alle`, so
 * the value is a bare time such as `14:30`. The version for all teams has no `__team__`, so a team
 * passed to it would not show.
 */
export const triggers: Record<keyof typeof keys, string> = {
  event_visibility_invisible: 'nascosto',
  event_visibility_visible: 'visibile',
  gameleader_all_teams_caption: 'Tutte le squadre',
  gameleader_events_confirm_button: 'Sì, avvia',
  gameleader_events_confirm_cancel_button: 'Annulla',
  gameleader_events_confirm_all_description:
    'Avviare <strong>__trigger__</strong> per <strong>tutte le squadre</strong>?',
  gameleader_events_confirm_description: 'Avviare <strong>__trigger__</strong> per <strong>__team__</strong>?',
  gameleader_events_confirm_title: 'Confermi?',
  gameleader_events_late_description:
    'Alle __time__ non c’era connessione per avviare <strong>__trigger__</strong> per <strong>__team__</strong>.',
  gameleader_events_late_title: 'Avviarlo adesso?',
  gameleader_events_select_team_message: 'Scegli prima una squadra',
  gameleader_events_timer_confirmation: 'Timer avviato per __target_team__',
  gameleader_events_timer_error: 'Il timer non è partito per __target_team__',
  gameleader_events_trigger_confirmation: 'Avviato per __target_team__',
  gameleader_events_trigger_error: 'Non ha funzionato per __target_team__',
  gameleader_map_fire_event: 'Avvia',
  gameleader_map_fire_event_context: 'Succede subito per __team__, ovunque sia la squadra.',
  gameleader_no: 'No',
  gameleader_random_place_button: 'Posiziona',
  gameleader_random_place_confirm_description: 'I luoghi casuali vanno sulla mappa di __team__.',
  gameleader_random_replace_button: 'Riposiziona',
  gameleader_random_replace_confirm_description: 'I luoghi casuali di __team__ cambiano posto.',
  gameleader_random_replace_description: 'Luoghi casuali',
  gameleader_random_replace_error: 'Non è stato possibile posizionare i luoghi',
  gameleader_random_replace_success: 'I luoghi sono posizionati',
  gameleader_teamselection_caption: 'Squadra',
  gameleader_teamselection_none_message: 'Nessuna squadra',
  gameleader_yes: 'Sì',
};
