import type { texts as keys } from '#core/i18n/en/hosts/index.ts';
import { checks } from './checks.ts';
import { group } from './group.ts';
import { map } from './map.ts';
import { menu } from './menu.ts';
import { messages } from './messages.ts';
import { scores } from './scores.ts';
import { statistics } from './statistics.ts';
import { triggers } from './triggers.ts';

export const texts: Record<keyof typeof keys, string> = {
  ...menu,
  ...map,
  ...checks,
  ...triggers,
  ...messages,
  ...scores,
  ...statistics,
  ...group,
};
