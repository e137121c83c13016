import type { triggers as keys } from '#core/i18n/en/server/triggers.ts';

export const triggers: Record<keyof typeof keys, string> = {
  latlng_user_blank_default_description: 'Wird ausgelöst, sobald Spieler __eventName__ auf der Karte platziert haben.',
  latlng_user_blank_name_suffix: '(platziert)',
};
