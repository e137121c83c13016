import { secondsToHMSString, utcDiffToNow } from '#core/time.ts';

export interface CountdownTarget {
  endTimeUTC: Date | number;
  /** Seconds. */
  duration: number;
  /** The ring grows with the time that has passed, instead of shrinking with what is left. */
  reverse: boolean;
}

export interface Countdown {
  /** The text on the clock; nothing before the first tick and after the end. */
  text?: string;
  value: number;
  hasEnded: boolean;
}

export const untouched: Countdown = { value: 0, hasEnded: false };

/** The countdown after the next of its ticks. One that was over before it began never ends. */
export function tick({ text }: Countdown, { endTimeUTC, duration, reverse }: CountdownTarget): Countdown {
  const seconds = utcDiffToNow(endTimeUTC);
  const value = reverse ? duration - seconds : seconds;
  if (seconds > 0) return { text: secondsToHMSString(seconds), value, hasEnded: false };
  return { value, hasEnded: text !== undefined };
}
