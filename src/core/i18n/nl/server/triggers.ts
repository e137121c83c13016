/*
 * Gives the server's Dutch default wording for triggers that fire once players place something on
 * the map.
 */
import type { triggers as keys } from '#core/i18n/en/server/triggers.ts';

export const triggers: Record<keyof typeof keys, string> = {
  latlng_user_blank_default_description: 'Gaat af zodra spelers __eventName__ op de kaart hebben geplaatst.',
  latlng_user_blank_name_suffix: '(geplaatst)',
};
