import type { TriggerCopy } from '#model/content/triggers.ts';
import type { StepEntry } from '#model/play/progress.ts';

/** The time that is left of a running trigger timer. All three are 0 once less than a second is left. */
export interface StepTimerReading {
  /** Milliseconds. */
  timeRemaining: number;
  remainingSeconds: number;
  /** The countdown that the trigger's author set, however the timer was started; not a number where nothing is set. */
  durationInSeconds: number;
}

const ended: StepTimerReading = { timeRemaining: 0, remainingSeconds: 0, durationInSeconds: 0 };

/** Reads the timer of a step at a time of this phone. Nothing when the step has none, or its trigger is gone. */
export function timeRemaining(
  { timer }: Pick<StepEntry, 'timer'>,
  event: Pick<TriggerCopy, 'genericProperties'> | undefined,
  now: number,
): StepTimerReading | undefined {
  const settings = event?.genericProperties;
  if (!settings || !timer) return undefined;
  const left =
    timer.status === 'PAUSED' ? timer.timeRemaining : timer.status === 'RUNNING' ? timer.endDateTime - now : 0;
  const remainingSeconds = Math.floor(left / 1000);
  if (!(remainingSeconds > 0)) return ended;
  const { eventTimerTimeout = Number.NaN, eventTimerUnits = 'minutes' } = settings;
  const durationInSeconds = eventTimerTimeout * (eventTimerUnits === 'minutes' ? 60 : 1);
  return { timeRemaining: left, remainingSeconds, durationInSeconds };
}
