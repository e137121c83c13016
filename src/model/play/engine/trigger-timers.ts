import { globals } from '#core/globals.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import type { TimerUnits } from '../../content/triggers.ts';
import type { Outcome, StepEntry, StepTimer } from '../steps.ts';
import type { Team } from '../teams.ts';
import { findEntry } from '../trigger-key.ts';
import { withId } from './find-record.ts';
import { passes, type Step, type Timing, type Turn } from './turn.ts';

/** A team has one timer for each trigger: it stands on the first entry, whatever its placement. */
export const timerJob = (teamId: string, eventId: string): string => `timer-${teamId}-${eventId}`;

/** Minutes unless the units say seconds. Whole ones: jobs know no others, and would come too early. */
export const inMilliseconds = (timeout: number | undefined, units: TimerUnits | undefined): number =>
  Math.round((timeout ?? 0) * (units === 'seconds' ? 1000 : 60_000));

/**
 * Starts the countdown at whose end the trigger fires. One that runs goes on; one that paused goes on from there. Gives the
 * reason where none starts.
 */
export function startTimer(
  turn: Turn,
  team: Team,
  entry: StepEntry,
  isNew: boolean,
  { length, visible }: Timing,
): TextKey | undefined {
  const { eventId } = entry;
  const holder = findEntry(team.eventSteps, { eventId }) ?? entry;
  const { timer } = holder;
  if ((timer?.status === 'RUNNING' && !isNew) || (timer?.status === 'ENDED' && !entry.actionId)) {
    const message = `Prevented the same (${timer.status}) timer ( ${eventId} ) from being started again for the same team ( ${team._id} )`;
    turn.effects.push({ do: 'note', message, details: {} });
    return timer.status === 'RUNNING' ? 'fired_before_its_end' : 'fired_after_its_use';
  }
  const job = timerJob(team._id, eventId);
  const endDateTime = turn.now + (timer?.status === 'PAUSED' ? timer.timeRemaining : length);
  holder.timer = { started: turn.now, endDateTime, cronJobId: job, visible, status: 'RUNNING' };
  const { firing, countdowns = 0 } = turn.forAll ?? {};
  // One that a chain starts begins another chain; one with which the trigger was fired only comes before its own.
  const forAll = firing && { firing, countdowns: countdowns + (turn.underWay.size ? 1 : 0) };
  const happening = { what: 'timer ends', eventId, ...(forAll && { forAll }) } as const;
  turn.effects.push({ do: 'schedule', job, at: endDateTime, teamId: team._id, happening });
  return undefined;
}

/** Marks a timer as ended that is due, and gives the entry whose chain follows. Paused and stopped ones stay. */
export function endTimer(turn: Turn, team: Team, eventId: string): StepEntry | undefined {
  const entry = findEntry(team.eventSteps, { eventId });
  if (entry?.timer?.status !== 'RUNNING' || entry.timer.endDateTime > turn.now) return undefined;
  entry.timer = { ended: turn.now, status: 'ENDED' };
  return entry;
}

/** Milliseconds. Timers may start each other for ever. */
const shortest = 1000;

export function startTargetTimer({ turn, team, action }: Step): Outcome {
  const eventId = action.targetEventId ?? '';
  const trigger = withId(team.events, eventId);
  if (!trigger) return passes(`Error starting timer with action for team ${team.teamName}`);
  const { eventTimerTimeout, eventTimerUnits, eventVisible: visible = false } = trigger.genericProperties;
  const length = inMilliseconds(eventTimerTimeout, eventTimerUnits);
  turn.fire(team, { eventId }, { length: length && Math.max(length, shortest), visible });
  return passes(`Timer with action started for team ${team.teamName}`);
}

type TimerChange = (timer: StepTimer, now: number) => StepTimer | undefined;

const pause: TimerChange = (timer, now) =>
  timer.status === 'RUNNING'
    ? { status: 'PAUSED', timeRemaining: Math.max(0, timer.endDateTime - now), visible: timer.visible }
    : undefined;

const stop: TimerChange = ({ status }, now) =>
  status === 'RUNNING' || status === 'PAUSED' ? { ended: now, status: 'STOPPED' } : undefined;

export const pauseTargetTimer = (step: Step): Outcome => changeTarget(step, 'paused', pause);
export const stopTargetTimer = (step: Step): Outcome => changeTarget(step, 'stopped', stop);

const whyNot: Partial<Record<StepTimer['status'], number>> = {
  PAUSED: globals.TIMER_PAUSED,
  STOPPED: globals.TIMER_REMOVED,
};

/** The chain goes on whether or not there was a countdown to change. */
function changeTarget({ turn, team, action }: Step, done: string, change: TimerChange): Outcome {
  const eventId = action.targetEventId ?? '';
  const entry = findEntry(team.eventSteps, { eventId });
  const timer = entry?.timer && change(entry.timer, turn.now);
  if (!entry || !timer) {
    const code = whyNot[entry?.timer?.status ?? 'ENDED'] ?? globals.TIMER_NOT_RUNNING;
    return passes(`No timer to be ${done} for team ${team.teamName}`, { code });
  }
  entry.timer = timer;
  turn.effects.push({ do: 'cancel', job: timerJob(team._id, eventId) });
  return passes(`Timer ${done} for team ${team.teamName}`);
}
