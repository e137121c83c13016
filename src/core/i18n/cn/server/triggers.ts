import type { triggers as keys } from '#core/i18n/en/server/triggers.ts';

export const triggers: Record<keyof typeof keys, string> = {
  latlng_user_blank_default_description: '玩家把__eventName__放到地图上后触发。',
  latlng_user_blank_name_suffix: '（已放置）',
};
