/*
 * French description and name suffix for places that players put on the map.
 */
import type { triggers as keys } from '#core/i18n/en/server/triggers.ts';

/**
 * `__eventName__` is matched with its capital; the suffix brings no leading space.
 */
export const triggers: Record<keyof typeof keys, string> = {
  latlng_user_blank_default_description: 'Se déclenche dès que des joueurs ont placé __eventName__ sur la carte.',
  latlng_user_blank_name_suffix: '(placé)',
};
