/*
 * Italian description and name suffix for places that players put on the map.
 */
import type { triggers as keys } from '#core/i18n/en/server/triggers.ts';

/**
 * A translated or lower-case `__eventName__` would no longer be replaced.
 */
export const triggers: Record<keyof typeof keys, string> = {
  latlng_user_blank_default_description: 'Scatta appena i giocatori hanno posizionato __eventName__ sulla mappa.',
  latlng_user_blank_name_suffix: '(posizionato)',
};
