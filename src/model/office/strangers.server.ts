import { digestOf } from '#platform/server/accounts/logins.ts';
import { customerNetworkOf } from '#platform/server/guesses.ts';
import { inPartition } from '#platform/server/partitions-and-locks.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { hasRole, type User, Users } from '#platform/shared/users.ts';
import { GroupStats, Groups, Transactions } from '../registry.ts';

/**
 * Customers who registered by themselves, and of whom the operator knows nothing yet: anybody can register as many as
 * they like. A payment, or whatever the staff give to one of its accounts, makes a customer known for good.
 */
export const Strangers = collection<
  Document & {
    customer: string;
    /** The network from which the customer registered, as a digest. */
    network: string;
    /** The operator has heard, or is about to hear, that the customer's mails wait. */
    isNamed?: 'soon' | 'done';
  }
>('strangers', { unique: ['customer'], indexes: ['isNamed'] });

export const noteStranger = (customer: string, address: string): Promise<string> =>
  Strangers.insert({ customer, network: digestOf(customerNetworkOf(address)) });

export const makeKnown = async (customer: string | undefined): Promise<void> => {
  if (customer) await Strangers.remove({ customer });
};

/** Whether an account is as its registration left it: one role and an address, no maker, and no contract. */
const isAsRegistered = ({ createdBy, emails, roles = [], useCredits = false }: User): boolean =>
  !createdBy &&
  !!emails?.length &&
  roles.length === 1 &&
  hasRole({ roles }, 'admin') &&
  useCredits === (publicSettings().invoicing === 'credits');

const paid = { transactionType: 'deposit', status: { in: ['COMPLETE', 'FREE'] } } as const;
const hasPlayedOrPaid = async (): Promise<boolean> =>
  (await GroupStats.count()) + (await Transactions.count(paid)) > 0 ||
  (await Groups.find({}, { fields: ['activated'] })).some(({ activated }) => activated);

/**
 * Finds the strangers in a database that didn't tell them apart. Nobody knows any more from which networks they came.
 */
export async function findStrangers(): Promise<void> {
  const people = await Users.find({ groupId: null });
  const offices = people.filter(account => hasRole(account, 'root', 'admin', 'api'));
  const known = new Set(offices.filter(account => !isAsRegistered(account)).map(({ group }) => group));
  for (const customer of new Set(offices.map(({ group }) => group))) {
    if (!customer || known.has(customer)) continue;
    if (!(await inPartition(customer, hasPlayedOrPaid))) await Strangers.insert({ customer, network: '' });
  }
}
