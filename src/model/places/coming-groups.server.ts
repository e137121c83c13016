import type { Reader } from '#platform/server/publications.ts';
import type { PathIn, Query } from '#platform/shared/collection.ts';
import type { Document, Filter } from '#platform/shared/documents.ts';
import { order } from '#platform/shared/filters.ts';
import { type Group, Groups } from './groups.ts';

const byDay = { groupGameDate: 1, groupName: 1 } as const;

/**
 * Some of the groups that match, the next ones first. All who ask for a part share one question for the days of all: each
 * question with a limit would go to the database again at every change.
 */
export async function comingGroups(
  { watch }: Reader,
  filter: Filter<Group>,
  { from = 0, count, fields }: { from?: number; count: number; fields: readonly PathIn<Group>[] },
): Promise<Query> {
  const all = await watch(Groups.query(filter, { fields: ['groupGameDate', 'groupName'] }));
  const some = all.toSorted(order<Document>(byDay)).slice(from, from + count);
  return Groups.query({ _id: { in: some.map(({ _id }) => _id) } }, { fields });
}
