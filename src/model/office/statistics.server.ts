import { z } from 'zod';
import type { Source } from '#platform/server/live/engine.ts';
import { publication, type Reader } from '#platform/server/publications.ts';
import { id, orNothing, text, wholeNumber } from '#platform/shared/arguments.ts';
import type { Query } from '#platform/shared/collection.ts';
import type { Filter } from '#platform/shared/documents.ts';
import { hasRole, hasRoleFor } from '#platform/shared/users.ts';
import { requireRole, type VisibleRecords, visiblePartition, visibleRecords } from '../access.ts';
import { TrovelRoot } from '../partitions.ts';
import { comingGroups } from '../places/coming-groups.server.ts';
import { dayOf, firstOpenDay, nextTurn } from '../places/game-day.ts';
import { type Group, Groups } from '../places/groups.ts';
import { rankedFields } from '../play/ranking.ts';
import { published } from '../published.ts';
import { type PrepaidTransaction, PrepaidTransactions } from './billing.ts';
import { type Month, readMonth } from './months.ts';
import { tagOfGroup } from './snapshots.ts';
import { GroupStats, type GroupStatsSnapshot, ofMonth, type PlayedTeam } from './statistics.ts';
import { getPrepaidTransactions } from './statistics-operations.ts';

getPrepaidTransactions.serve(async (call, period, named, billingTag) => {
  const user = await requireRole(call, ['root', 'admin'], 403, 'getPrepaidTransactions - Unauthorized');
  const [month, partition] = [readMonth(period), visiblePartition(user, named)];
  if (!month || !partition) return [];
  const own = !hasRole(user, 'root') && { partition };
  const found = await PrepaidTransactions.find({ ...prepaidIn(month, partition), ...own });
  const tags = billingTag ? await tagsOfGroups(found.map(({ groupId }) => groupId)) : undefined;
  const wanted = tags ? found.filter(({ groupId }) => (tags.get(groupId) ?? 'untagged') === billingTag) : found;
  return wanted.map(({ partition, isBilledByMonth, ...paid }) => paid);
});

/** The billing tags of groups that have one. Of those that the clean-up has removed, the statistics still tell it. */
async function tagsOfGroups(ids: readonly string[]): Promise<Map<string, string | undefined>> {
  const played = await GroupStats.find({ 'group._id': { in: ids } }, { fields: ['billingTag', 'group._id'] });
  const groups = await Groups.find({ _id: { in: ids } }, { fields: ['game._id', ...tagPaths] });
  return new Map([
    ...played.map(({ group, billingTag }) => [group._id, billingTag] as const),
    ...groups.map(group => [group._id, tagOfGroup(group)] as const),
  ]);
}

/** The groups that were paid for in a month by contract: those of a customer, or all for the staff. */
export const prepaidIn = ({ start, end }: Month, partition = TrovelRoot): Filter<PrepaidTransaction> => ({
  created: { gte: new Date(start), lt: new Date(end) },
  isBilledByMonth: { not: false },
  ...(partition !== TrovelRoot && { partition }),
});

const groupFields = [
  '_id',
  'groupName',
  'groupGameDate',
  'groupIsTest',
  'groupPaymentMethod',
  'game._id',
  'game.gameName',
] as const;
const snapshotFields = [
  ...(['billingTag', 'gameDay'] as const),
  ...['_id', 'created', 'lastUpdated'].map(field => `devices[].${field}` as const),
  ...groupFields.map(field => `group.${field}` as const),
];

/** Snapshots with these fields of their teams alone. */
const snapshots = (
  filter: Filter<GroupStatsSnapshot>,
  teamFields: readonly (keyof PlayedTeam)[],
  more: readonly 'group.game.properties'[] = [],
): Source => ({
  collection: GroupStats,
  key: 'by day',
  from: GroupStats.query(filter, {
    fields: [...snapshotFields, ...more, ...teamFields.map(field => `teams[].${field}` as const)],
  }),
  make: documents =>
    (documents as GroupStatsSnapshot[]).map(({ group, ...snapshot }) => ({
      ...snapshot,
      // A month in progress is dated by its last second, which is in the next month east of here.
      group: { ...group, groupGameDate: dayOf(group.groupGameDate * 1000) },
    })),
});

const paging = z.object({
  itemsPerPage: wholeNumber(1, 1000),
  page: wholeNumber(0, 10_000),
  /** A tag's id, "untagged" or "all". */
  billingTag: text(0, 100),
});
const firstPage = { itemsPerPage: 25, page: 0, billingTag: 'all' };

const unset = { in: [null, ''] } as const;
/** The billing tag of a group: its own, its Location's or its game type's, in this order. */
const tagPaths = ['groupBillingTag', 'game.gameBillingTag', 'game.genericProperties.gameTypeBillingTag'] as const;

function billedTo(tag: string): Filter<Group> {
  if (tag === 'all') return {};
  if (tag === 'untagged') return Object.fromEntries(tagPaths.map(path => [path, unset]));
  const counting = tagPaths.map((path, i) => [...tagPaths.slice(0, i).map(before => [before, unset]), [path, tag]]);
  return { or: counting.map(conditions => Object.fromEntries(conditions)) };
}

const plannedFields = [...groupFields, 'groupTeamCount', 'groupPlayerCount', ...tagPaths] as const;
/** One page of the groups that are still to be played, the next ones first. */
async function planned(
  reader: Reader,
  within: VisibleRecords,
  { itemsPerPage: count, page, billingTag }: z.infer<typeof paging>,
): Promise<Query[]> {
  const filter = {
    ...within,
    groupGameDate: { gte: firstOpenDay() },
    archived: { not: true },
    ...billedTo(billingTag),
  };
  reader.holdsUntil(nextTurn());
  return [await comingGroups(reader, filter, { from: page * count, count, fields: plannedFields })];
}

const counted = ['_id', 'teamName', 'created', 'lastUpdated', 'isBilledByMonth'] as const;

publication(
  published.GroupStats,
  { period: orNothing(text(1, 20)), groupId: orNothing(id), paging: orNothing(paging), partition: orNothing(id) },
  (reader, { period, groupId, paging: pages, partition: named }) => {
    const { user } = reader;
    const isOffice = hasRole(user, 'root', 'admin');
    const within = visibleRecords(user, named);
    if (!within) return [];
    if (groupId) {
      // Beside the office, only the group's game leaders see its ranking.
      const mayRank = isOffice || hasRoleFor(user, 'gameleader', groupId);
      const ranked = ['_id', ...rankedFields, 'teamPlayerCount', 'properties', 'lastUpdated'] as const;
      return mayRank ? [snapshots({ 'group._id': groupId, ...within }, ranked, ['group.game.properties'])] : [];
    }
    if (!isOffice || !period) return [];
    if (period === 'planning') return planned(reader, within, pages ?? firstPage);
    const month = readMonth(period);
    return month ? [snapshots({ ...ofMonth(month), ...within }, counted)] : [];
  },
);
