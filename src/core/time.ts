import { serverNow } from '#platform/shared/clock.ts';
import { i18n } from './i18n/i18n.ts';

/** Whole seconds from now until a time; below zero once it has passed. */
export const utcDiffToNow = (time: Date | number): number => Math.floor((Number(time) - serverNow()) / 1000);

const dayClock = new Intl.DateTimeFormat('en-GB', { hour: '2-digit', minute: '2-digit' });

/** A time on this device's clock: 09:05. */
export const timeOfDay = (time: Date): string => dayClock.format(time);

// The texts of countdowns. They show no days: 24 hours begin at zero again.

/** A countdown in the older interface: 01:02:03. */
export const clockTime = (milliseconds: number): string => new Date(milliseconds).toISOString().slice(11, 19);

/** A countdown as on a clock: 00:59, 59:59, 1:00:00. */
export function clockText(milliseconds: number): string {
  const [hours, ...rest] = clockTime(milliseconds).split(':');
  return [...(Number(hours) ? [Number(hours)] : []), ...rest].join(':');
}

/** A countdown no longer than it must be: 9, 59, 1:01, 10:00, 1:00:00. */
export function secondsToHMSString(seconds: number): string {
  const [, length] = [
    [10, 1],
    [60, 2],
    [600, 4],
    [3600, 5],
    [36_000, 7],
  ].find(([below = 0]) => seconds < below) ?? [0, 8];
  return clockTime(seconds * 1000).slice(-(length ?? 8));
}

/** The length of a time limit as authors choose it: seconds below a minute, then whole minutes. */
export function secondsToString(seconds: number, language?: string): string {
  const unit = (key: 'seconds' | 'minute' | 'minutes') => i18n.__(key, {}, language);
  if (seconds < 60) return `${seconds} ${unit('seconds')}`;
  if (seconds === 60) return `1 ${unit('minute')}`;
  if (seconds === 90) return `1,5 ${unit('minute')}`;
  return `${Math.floor(seconds / 60)} ${unit('minutes')}`;
}

/** The minutes and seconds past the hour, on this device's clock. */
export function toMinutesAndSecondsTimeString(time: Date | number, language?: string): string {
  const clock = new Date(time);
  const minutes = clock.getMinutes();
  const word = (key: 'and' | 'seconds' | 'minute' | 'minutes') => i18n.__(key, {}, language);
  const before = minutes ? `${minutes} ${word(minutes === 1 ? 'minute' : 'minutes')} ${word('and')} ` : '';
  return `${before}${clock.getSeconds()} ${word('seconds')}`;
}
