import * as fixed from '#core/i18n/fixed-texts.ts';
import type { GroupStatsSnapshot } from '#model/office/statistics.ts';
import { dayOf } from '#model/places/game-day.ts';
import type { Group } from '#model/places/groups.ts';

/** A played group with what was used of it. */
export type PlayedGroup = Group & {
  snapshotId: string;
  actualTeamCount: number;
  supportCount: number | typeof fixed.notAvailable;
  /** Milliseconds since the epoch; absent when no team ever played. */
  firstLogin?: number;
  lastLogin?: number;
  billingTag?: string;
};

function playedGroup({ _id: snapshotId, group, gameDay, teams, devices, billingTag }: GroupStatsSnapshot): PlayedGroup {
  const used = teams.filter(({ created, lastUpdated }) => lastUpdated > created);
  return {
    ...group,
    groupGameDate: gameDay ?? group.groupGameDate,
    snapshotId,
    billingTag,
    actualTeamCount: used.length,
    supportCount: devices?.length ?? fixed.notAvailable,
    ...(used.length && {
      firstLogin: Math.min(...used.map(({ created }) => created)),
      lastLogin: Math.max(...used.map(({ lastUpdated }) => lastUpdated)),
    }),
  };
}

/** Whether a day lies between the first and last use of a group; one that nobody used belongs to its game day. */
const isPlayedOn = (day: number, { firstLogin, lastLogin, groupGameDate }: PlayedGroup): boolean =>
  firstLogin === undefined || lastLogin === undefined
    ? groupGameDate === day
    : dayOf(firstLogin) <= day && dayOf(lastLogin) >= day;

/** The groups that were in use on a day, by their first use. */
export const playedOn = (day: number, snapshots: readonly GroupStatsSnapshot[]): PlayedGroup[] =>
  snapshots
    .filter(({ group, teams }) => !group.groupIsTest && teams.length > 0)
    .map(playedGroup)
    .filter(group => isPlayedOn(day, group))
    .sort((a, b) => (a.firstLogin ?? Number.POSITIVE_INFINITY) - (b.firstLogin ?? Number.POSITIVE_INFINITY) || 0);

/** The fullest snapshot of a group; of equal ones the last. */
export const fullestSnapshot = (snapshots: readonly GroupStatsSnapshot[]): GroupStatsSnapshot | undefined =>
  snapshots.reduce<GroupStatsSnapshot | undefined>(
    (best, snapshot) => (best && best.teams.length > snapshot.teams.length ? best : snapshot),
    undefined,
  );
