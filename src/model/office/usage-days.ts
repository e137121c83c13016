import { dayOf, daySeconds } from '../places/game-day.ts';
import { readMonth } from './months.ts';
import type { GroupStatsSnapshot, PlayedDevice, PlayedTeam } from './statistics.ts';

/** Milliseconds since the epoch. */
interface Interval {
  start: number;
  end: number;
}

/** What was in use on a day, with the part of its time that lies in that day. */
export type InUse<T> = T & Interval & { length: number };

export interface UsageDay {
  /** "D MMM YYYY" */
  date: string;
  /** The teams in the order in which they came. */
  teams: InUse<PlayedTeam>[];
  teamsCount: number;
  /** How many of the teams are paid otherwise than by the day: in advance with their group, or with credits. */
  prepaid: number;
  supportDevices: number;
  /** The most users at one instant. */
  concurrentUsers: number;
}

/** The days of a month ("MMM YYYY") in UTC, by which bills count: customers read the same figures everywhere. */
function daysOfMonth(period: string): Interval[] {
  const month = readMonth(period);
  if (!month) return [];
  const first = new Date(month.start);
  const midnight = (day: number) => Date.UTC(first.getUTCFullYear(), first.getUTCMonth(), day);
  const count = new Date(month.end - 1).getUTCDate();
  return Array.from({ length: count }, (_, i) => ({ start: midnight(i + 1), end: midnight(i + 2) }));
}

interface Used {
  created: number;
  lastUpdated?: number;
}

/** From this day on, the day after a team's first is free. Earlier days were billed already. */
const freeSecondDays = Date.UTC(2022, 5, 1);

/** Whether a day is billed that isn't the team's first: so much time has to have passed on it since the creation. */
function isMoreThanThresholdApart(created: number, lastUpdated: number, { start, end }: Interval): boolean {
  if (start < freeSecondDays) return true;
  const endOfSecondDay = (dayOf(created) + 2 * daySeconds) * 1000 - 1;
  return (start < lastUpdated ? end - 1 : lastUpdated) > endOfSecondDay;
}

function isCountedOn(day: Interval, { created, lastUpdated = created }: Used): boolean {
  const isWithin = (time: number) => time >= day.start && time < day.end;
  if (created === lastUpdated) return false;
  if (isWithin(created)) return true;
  const reachesDay = isWithin(lastUpdated) || (created < day.start && day.start < lastUpdated);
  return reachesDay && isMoreThanThresholdApart(created, lastUpdated, day);
}

function inUseOn<T extends Used>(day: Interval, all: readonly T[]): InUse<T>[] {
  return all
    .filter(one => isCountedOn(day, one))
    .map(one => {
      const start = Math.max(one.created, day.start);
      const end = Math.min(one.lastUpdated ?? one.created, day.end);
      return { ...one, start, end, length: end - start };
    });
}

/** The largest number of intervals that are open at the same instant. One that starts when another ends comes after it. */
export function findMaxConcurrentUsersCount(intervals: readonly Interval[]): number {
  const points = intervals
    .flatMap(({ start, end }) => [
      { time: start, step: 1 },
      { time: end, step: -1 },
    ])
    .sort((a, b) => a.time - b.time || a.step - b.step);
  let [open, highest, result] = [0, 0, 0];
  let isPending = false;
  for (const { step } of points) {
    if (step < 0 && isPending) {
      result = open;
      isPending = false;
    }
    open += step;
    if (open > highest) {
      highest = open;
      isPending = true;
    }
  }
  return result;
}

/** The devices that are billed: two to a team are free, and of the others half count, those that were used least. */
function billedDevices(devices: readonly InUse<PlayedDevice>[], teamsCount: number): InUse<PlayedDevice>[] {
  const count = Math.ceil(devices.length / 2) - teamsCount;
  return count > 0 ? [...devices].sort((a, b) => a.length - b.length).slice(0, count) : [];
}

export type CountedSnapshot = Pick<GroupStatsSnapshot, 'teams' | 'devices'> & {
  group: Pick<GroupStatsSnapshot['group'], 'groupPaymentMethod'>;
};

/** Whether each day of the team's play is billed. */
export const isBilled = ({ isBilledByMonth }: PlayedTeam, { groupPaymentMethod }: CountedSnapshot['group']): boolean =>
  isBilledByMonth ?? groupPaymentMethod !== 'prepaid';

/** What invoices rest on: the usage of each day of a month, by the snapshots of that month. */
export function usageOfDays(period: string, snapshots: readonly CountedSnapshot[]): UsageDay[] {
  const all = snapshots.flatMap(({ teams }) => teams);
  const allDevices = snapshots.flatMap(({ devices = [] }) => devices);
  const prepaid = snapshots.flatMap(({ group, teams }) => teams.filter(team => !isBilled(team, group)));
  return daysOfMonth(period).map((day, i) => {
    const teams = inUseOn(day, all).sort((a, b) => a.start - b.start);
    const devices = inUseOn(day, allDevices);
    return {
      date: `${i + 1} ${period}`,
      teams,
      teamsCount: teams.length,
      prepaid: inUseOn(day, prepaid).length,
      supportDevices: devices.length,
      concurrentUsers: findMaxConcurrentUsersCount([...teams, ...billedDevices(devices, teams.length)]),
    };
  });
}
