import { globals } from '#core/globals.ts';
import type { Trigger } from './triggers.ts';

/** The radius of a trigger on the map in metres, as authors enter it. */
export const radiusOf = ({ eventRadius }: Pick<Trigger, 'eventRadius'>): number =>
  eventRadius || globals.DEFAULT_RADIUS;
