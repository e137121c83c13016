import { byPlace } from '#model/content/by-place.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import { isOver, isStuck, type StepEntry } from '#model/play/progress.ts';

type Steps = readonly StepEntry[] | undefined;

/** The triggers that a game leader fires: the manual ones, then the timers, each kind in the author's order. */
export function offeredTriggers(triggers: readonly TriggerCopy[]): TriggerCopy[] {
  const inOrder = [...triggers].sort(byPlace);
  return (['manual', 'timer'] as const).flatMap(kind => inOrder.filter(({ eventType }) => eventType === kind));
}

/** Whether a trigger can be fired anew while no countdown runs: one for many uses, or where the team can't go on. */
const isAsNew = ({ genericProperties }: TriggerCopy, entry: StepEntry): boolean =>
  (genericProperties.eventMultiUse ? isOver(entry) : isStuck(entry)) && entry.timer?.status !== 'RUNNING';

const underWay = (trigger: TriggerCopy, steps: Steps): StepEntry | undefined =>
  steps?.find(entry => entry.eventId === trigger._id && !isAsNew(trigger, entry));

/** Whether the team has had the trigger, or is under way with it. A paused timer can be sent on. */
export function isUsed(trigger: TriggerCopy, steps: Steps): boolean {
  const entry = underWay(trigger, steps);
  return !!entry && entry.timer?.status !== 'PAUSED';
}

/** The length of a timer; nothing for a trigger that happens at once. */
export function timeoutOf({ eventType, genericProperties }: TriggerCopy) {
  const { eventTimerTimeout: timeout, eventTimerUnits: units = 'minutes' } = genericProperties;
  return eventType === 'timer' && timeout ? { timeout, units } : undefined;
}

/** A time in hours, minutes and seconds. The hours go on after a day. */
function clock(milliseconds: number): string {
  const seconds = Math.max(0, Math.floor(milliseconds / 1000));
  const parts = [seconds / 3600, (seconds / 60) % 60, seconds % 60];
  return `(${parts.map(part => String(Math.floor(part)).padStart(2, '0')).join(':')})`;
}

/** The time that a team has left of a timer; before that has run, all of it. */
export function timeText(trigger: TriggerCopy, steps: Steps, now: number): string {
  const timer = underWay(trigger, steps)?.timer;
  if (timer?.status === 'PAUSED') return `${clock(timer.timeRemaining)} - PAUSE`;
  if (timer) return clock(timer.status === 'RUNNING' ? timer.endDateTime - now : 0);
  const { timeout = 0, units } = timeoutOf(trigger) ?? {};
  return clock(timeout * (units === 'seconds' ? 1000 : 60_000));
}
