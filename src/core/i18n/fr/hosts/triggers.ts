/*
 * French texts with which a host starts triggers and timers for one team or all, confirms the
 * start, reads how it went, and places random locations. Names between double underscores are
 * filled in by the lookup in `i18n.ts`. The type demands every English key, but it does not check
 * that a text keeps the placeholders of its English counterpart.
 */
import type { triggers as keys } from '#core/i18n/en/hosts/triggers.ts';

/**
 * Texts with strong tags belong with `i18n.markup`, which passes the values through `asTyped` and
 * leaves the tags as markup. The results use `__target_team__` where the questions use `__team__`:
 * a placeholder whose name gets no value stays visible in the text.
 */
export const triggers: Record<keyof typeof keys, string> = {
  event_visibility_invisible: 'masquée',
  event_visibility_visible: 'visible',
  gameleader_all_teams_caption: 'Toutes les équipes',
  gameleader_events_confirm_button: 'Oui, lancer',
  gameleader_events_confirm_cancel_button: 'Annuler',
  gameleader_events_confirm_all_description:
    'Lancer <strong>__trigger__</strong> pour <strong>toutes les équipes</strong> ?',
  gameleader_events_confirm_description: 'Lancer <strong>__trigger__</strong> pour <strong>__team__</strong> ?',
  gameleader_events_confirm_title: 'Confirmer ?',
  gameleader_events_late_description:
    'À __time__, il n’y avait pas de connexion pour lancer <strong>__trigger__</strong> pour <strong>__team__</strong>.',
  gameleader_events_late_title: 'Lancer maintenant ?',
  gameleader_events_select_team_message: 'Choisissez d’abord une équipe',
  gameleader_events_timer_confirmation: 'Minuteur lancé pour __target_team__',
  gameleader_events_timer_error: 'Le minuteur n’a pas démarré pour __target_team__',
  gameleader_events_trigger_confirmation: 'Lancé pour __target_team__',
  gameleader_events_trigger_error: 'Cela n’a pas fonctionné pour __target_team__',
  gameleader_map_fire_event: 'Lancer',
  gameleader_map_fire_event_context: 'Cela se produit aussitôt pour __team__, où que soit l’équipe.',
  gameleader_no: 'Non',
  gameleader_random_place_button: 'Placer',
  gameleader_random_place_confirm_description: 'Les lieux aléatoires apparaissent sur la carte de __team__.',
  gameleader_random_replace_button: 'Replacer',
  gameleader_random_replace_confirm_description: 'Les lieux aléatoires de __team__ changent de place.',
  gameleader_random_replace_description: 'Lieux aléatoires',
  gameleader_random_replace_error: 'Les lieux n’ont pas pu être placés',
  gameleader_random_replace_success: 'Les lieux sont placés',
  gameleader_teamselection_caption: 'Équipe',
  gameleader_teamselection_none_message: 'Aucune équipe',
  gameleader_yes: 'Oui',
};
