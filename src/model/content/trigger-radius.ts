import { globals } from '#core/globals.ts';
import type { Trigger } from './triggers.ts';

/** Metres, as authors enter them. */
export const radiusOf = ({ eventRadius }: Pick<Trigger, 'eventRadius'>): number =>
  eventRadius || globals.DEFAULT_RADIUS;
