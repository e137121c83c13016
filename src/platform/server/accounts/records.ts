import { serverNow } from '#platform/shared/clock.ts';
import type { Fresh } from '#platform/shared/documents.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { currentPartition, transaction } from '../partitions-and-locks.ts';
import { type HashedPassword, hashPassword, setPassword } from './passwords.ts';
import { issueTicket } from './tickets.ts';

/**
 * How an account signs in: by a password that a person chose, or by a code that the server drew and that many people
 * use. An account that is made in a transaction that has begun brings its password hashed.
 */
type Secret = { password: string } | { code: string } | { hashed: HashedPassword };

const hashOf = (secret: Secret) => {
  if ('hashed' in secret) return secret.hashed;
  return 'code' in secret ? hashPassword(secret.code, 'drawn') : hashPassword(secret.password);
};

/** Makes an account in the bound partition, unless it names its own. A taken name or address is refused. */
export async function createAccount(user: Fresh<User>, secret?: Secret): Promise<string> {
  const hashed = secret && (await hashOf(secret));
  return transaction(async () => {
    const userId = await Users.insert({ group: currentPartition() ?? undefined, created: serverNow(), ...user });
    if (hashed) await setPassword(userId, hashed);
    return userId;
  });
}

/** A token that signs in as this account within a quarter of an hour, on as many devices as use it. */
export const createLoginToken = (userId: string): Promise<string> => issueTicket('login', userId);
