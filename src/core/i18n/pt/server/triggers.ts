/*
 * Supplies the server's Portuguese default wording for triggers that fire once players place
 * something on the map.
 */
import type { triggers as keys } from '#core/i18n/en/server/triggers.ts';

export const triggers: Record<keyof typeof keys, string> = {
  latlng_user_blank_default_description: 'Dispara assim que os jogadores colocam __eventName__ no mapa.',
  latlng_user_blank_name_suffix: '(colocado)',
};
