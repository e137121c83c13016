import type { ActionSettings } from './actions.ts';

/**
 * What the hidden trigger follows that an author has chosen for wrong answers. Where a team may try without end there is
 * no last try, but maybe an end of the time.
 */
export function followedByTrigger({
  retryAllowed,
  retryLimit,
  timeoutLimit,
}: Pick<ActionSettings, 'retryAllowed' | 'retryLimit' | 'timeoutLimit'>): 'last try' | 'each failure' | 'end of time' {
  if (!retryAllowed || Number(retryLimit)) return 'last try';
  return Number(timeoutLimit) ? 'end of time' : 'each failure';
}
