/*
 * Remembers from which networks an account has signed in, one document per pair, with a digest of
 * both as its id. Looking up is thus a read by id, and noting renews the date once it is 30 days
 * old, long before the nightly removal at 365.
 */
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { Users } from '#platform/shared/users.ts';
import { customerNetworkOf } from '../guesses.ts';
import { lock } from '../partitions-and-locks.ts';
import { removeAtNight } from '../remove-at-night.ts';
import { digestOf } from './logins.ts';

/** The networks from which each account has signed in with its password or code of late, as digests. */
const Networks = collection<Document & { userId: string; known: Date }>('account networks', {
  indexes: ['userId', 'known'],
});

const before = (days: number) => new Date(serverNow() - days * dayMs);
removeAtNight(Networks, () => ({ known: { lt: before(365) } }));

const idOf = (userId: string, address: string) => digestOf(`${userId} ${customerNetworkOf(address)}`);

export const knowsNetwork = async (userId: string, address: string): Promise<boolean> =>
  (await Networks.findOne(idOf(userId, address))) !== undefined;

export async function noteNetwork(userId: string, address: string): Promise<void> {
  const _id = idOf(userId, address);
  // A missing document counts as 0, the start of 1970, and so isn't fresh.
  const isFresh = async () => ((await Networks.findOne(_id))?.known ?? 0) > before(30);
  if (await isFresh()) return;
  // Two phones of one household may sign in at once.
  await lock(_id);
  if (await isFresh()) return;
  // A stale document has the same id and must make room.
  await Networks.remove(_id);
  await Networks.insert({ _id, userId, known: new Date(serverNow()) });
}

Users.afterRemove(({ _id }) => Networks.remove({ userId: _id }));
