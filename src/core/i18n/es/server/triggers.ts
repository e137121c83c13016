import type { triggers as keys } from '#core/i18n/en/server/triggers.ts';

export const triggers: Record<keyof typeof keys, string> = {
  latlng_user_blank_default_description: 'Se activa en cuanto los jugadores han colocado __eventName__ en el mapa.',
  latlng_user_blank_name_suffix: '(colocado)',
};
