import type { AwardRange } from './actions.ts';

/** The points nearest to these that a game leader may give: the office may have changed the range meanwhile. */
export function nearestAward({ min = 0, max = 0, step }: Partial<AwardRange> = {}, points = 0): number {
  const each = step || 1;
  const steps = Math.round((points - min) / each);
  return min + Math.max(0, Math.min(steps, Math.floor((max - min) / each))) * each;
}
