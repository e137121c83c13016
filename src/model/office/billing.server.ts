import { publication } from '#platform/server/publications.ts';
import { id, orNothing } from '#platform/shared/arguments.ts';
import { hasRole } from '#platform/shared/users.ts';
import { visiblePartition } from '../access.ts';
import { BillingTags, Transactions } from './billing.ts';

// The back office reads the records of one customer, or all of them in the operator's own partition.
const records = {
  BillingTags: (partition: string) => BillingTags.query({ _groupId: { has: partition } }, { fields: ['name'] }),
  Transactions: (partition: string) =>
    Transactions.query({ _groupId: { has: partition } }, { fields: { without: ['_groupId'] } }),
};

for (const [name, ofPartition] of Object.entries(records)) {
  publication(name, [orNothing(id)], ({ user }, named) => {
    const partition = hasRole(user, 'root', 'admin') && visiblePartition(user, named);
    return partition ? [ofPartition(partition)] : [];
  });
}
