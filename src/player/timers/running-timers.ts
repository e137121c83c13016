import type { TriggerCopy } from '#model/content/triggers.ts';
import type { StepEntry } from '#model/play/progress.ts';
import type { Team } from '#model/play/teams.ts';
import { writeTriggerKey } from '#model/play/trigger-key.ts';
import { type StepTimerReading, timeRemaining } from './step-timer.ts';

type TimedTeam = Pick<Team, 'events' | 'eventSteps'>;

interface ReadStep {
  step: StepEntry;
  event: TriggerCopy;
  reading: StepTimerReading;
}

/** The timers of a team that can be read, in the order of their steps. */
const readTimers = ({ events, eventSteps = [] }: TimedTeam, now: number): ReadStep[] =>
  eventSteps.flatMap(step => {
    const event = step.timer && events.find(({ _id }) => _id === step.eventId);
    const reading = timeRemaining(step, event, now);
    return event && reading ? { step, event, reading } : [];
  });

const bySecondsLeft = (a: ReadStep, b: ReadStep) => a.reading.remainingSeconds - b.reading.remainingSeconds;
const isRunning = ({ reading }: ReadStep) => reading.remainingSeconds > 0;

/**
 * The time on the clock over the map: of the timers that were started for the team to see, that of the one that ends
 * first. All zero when they are over, nothing when there are none.
 */
export function calcShortestTimer(team: TimedTeam, now: number): StepTimerReading | undefined {
  const seen = readTimers(team, now).filter(({ step: { timer } }) => timer && 'visible' in timer && timer.visible);
  const [first = seen[0]] = seen.filter(isRunning).sort(bySecondsLeft);
  return first?.reading;
}

/** Whether there is a clock over the map, be it that its time is over. */
export const hasMapTimer = (team: TimedTeam): boolean => !!calcShortestTimer(team, 0);

interface ActiveTimer {
  key: string;
  event: TriggerCopy;
  reading: StepTimerReading;
}

/** The running timers of the triggers that the team may see, the one that ends first on top. */
export const activeTimers = (team: TimedTeam, now: number): ActiveTimer[] =>
  readTimers(team, now)
    .filter(timer => isRunning(timer) && timer.event.genericProperties.eventVisible)
    .sort(bySecondsLeft)
    .map(({ step, event, reading }) => ({ key: writeTriggerKey(step), event, reading }));
