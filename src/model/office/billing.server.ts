import { publication } from '#platform/server/publications.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { hasRole, type User } from '#platform/shared/users.ts';
import { visibleRecords } from '../access.ts';
import { published } from '../published.ts';
import { allAccounts, BillingTags, Transactions } from './billing.ts';

// The back office reads the records of one customer, or all of them in the operator's own partition.
const withinVisible = (user: User | undefined, named: string | null | undefined) =>
  hasRole(user, 'root', 'admin') ? visibleRecords(user, named) : undefined;

publication(published.BillingTags, { partition: orNothing(id) }, ({ user }, { partition }) => {
  const within = withinVisible(user, partition);
  // Whose a tag is concerns the staff alone.
  return within ? [BillingTags.query(within, { fields: hasRole(user, 'root') ? ['name', '_groupId'] : ['name'] })] : [];
});

/** The teams that were counted are most of a record: they come with the one that somebody looks at. */
const listed = { without: ['_groupId', 'teams'] } as const;

publication(
  published.Transactions,
  { partition: orNothing(id), account: orNothing(id), transactionId: orNothing(id) },
  ({ user }, { partition, account, transactionId }) => {
    const within = withinVisible(user, partition);
    if (!within) return [];
    if (transactionId)
      return [Transactions.query({ _id: transactionId, ...within }, { fields: { without: ['_groupId'] } })];
    // There are thousands of usage records after some years, and only the page of credits shows them.
    if (!account) return [];
    return [Transactions.query({ ...within, ...(account !== allAccounts && { userId: account }) }, { fields: listed })];
  },
);
