import type { TriggerCopy } from '#model/content/triggers.ts';
import type { Team } from '#model/play/teams.ts';

export interface ShownTimer {
  /** The trigger that fires at the timer's end. */
  event: TriggerCopy;
  /** Milliseconds that are left; 0 once the timer is over. */
  remaining: number;
}

/** The running timers that were started for the team to see, in the order of its steps. */
export const shownTimers = ({ events, eventSteps = [] }: Pick<Team, 'events' | 'eventSteps'>, now: number) =>
  eventSteps.flatMap(({ eventId, timer }): ShownTimer[] => {
    const event = events.find(({ _id }) => _id === eventId);
    if (!event || timer?.status !== 'RUNNING' || !timer.visible) return [];
    return [{ event, remaining: Math.max(0, timer.endDateTime - now) }];
  });

const bySoonest = (a: ShownTimer, b: ShownTimer) => a.remaining - b.remaining;

/** The timer that ends first; none for as long as one is over that the server hasn't ended yet. */
export function soonestTimer(timers: readonly ShownTimer[]): ShownTimer | undefined {
  const [soonest] = [...timers].sort(bySoonest);
  return soonest?.remaining ? soonest : undefined;
}

const mostListed = 4;

/** The timers that are not over yet, the soonest first. */
export const listedTimers = (timers: readonly ShownTimer[]): ShownTimer[] =>
  timers
    .filter(({ remaining }) => remaining > 0)
    .sort(bySoonest)
    .slice(0, mostListed);
