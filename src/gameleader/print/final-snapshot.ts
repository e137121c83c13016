import type { GroupStatsSnapshot } from '#model/office/statistics.ts';
import { dayOf } from '#model/places/game-day.ts';
import type { Group } from '#model/places/groups.ts';

const dayOfGroup = ({ groupGameDate }: Pick<Group, 'groupGameDate'>) => dayOf(groupGameDate * 1000);

/**
 * The snapshot with a group's final results: the one of its own day. A group that was played for months also has one for each,
 * with the teams of that month alone; where there is no other, the last of the fullest counts.
 */
export function finalSnapshot<T extends Pick<GroupStatsSnapshot, 'group' | 'teams'>>(
  group: Pick<Group, 'groupGameDate'>,
  snapshots: readonly T[],
): T | undefined {
  const own = snapshots.findLast(snapshot => dayOfGroup(snapshot.group) === dayOfGroup(group));
  if (own) return own;
  const most = Math.max(...snapshots.map(({ teams }) => teams.length));
  return snapshots.findLast(({ teams }) => teams.length === most);
}
