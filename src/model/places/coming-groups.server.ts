import type { Reader } from '#platform/server/publications.ts';
import type { PathIn, Query } from '#platform/shared/collection.ts';
import type { Filter } from '#platform/shared/documents.ts';
import { order } from '#platform/shared/filters.ts';
import { type Group, Groups } from './groups.ts';

const byDay = order<Group>({ groupGameDate: 1, groupName: 1 });

interface Part {
  from?: number;
  count: number;
  fields: readonly PathIn<Group>[];
  /** What counts before the day. */
  before?: (a: Group, b: Group) => number;
}

/**
 * Some of the groups that match, the next ones first. All who ask for a part share one question for the days of all: each
 * question with a limit would go to the database again at every change.
 */
export async function comingGroups(
  { watch }: Reader,
  filter: Filter<Group>,
  { from = 0, count, fields, before = () => 0 }: Part,
): Promise<Query> {
  const all = await watch(Groups.query(filter, { fields: ['groupGameDate', 'groupName', 'bookedDay', 'lobbyGroup'] }));
  const sorted = (all as Group[]).toSorted((a, b) => before(a, b) || byDay(a, b));
  return Groups.query({ _id: { in: sorted.slice(from, from + count).map(({ _id }) => _id) } }, { fields });
}
