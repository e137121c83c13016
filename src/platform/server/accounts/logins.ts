import { createHash } from 'node:crypto';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { randomId } from '#platform/shared/ids.ts';
import type { LoginAnswer } from '#platform/shared/protocol.ts';
import { Users } from '#platform/shared/users.ts';
import { logFault } from '../log.ts';
import { afterCommit, lock } from '../partitions-and-locks.ts';
import { removeAtNight } from '../remove-at-night.ts';
import { serverRunning } from '../running.ts';
import type { Server } from '../server.ts';
import { serverPart } from '../server-parts.ts';

/** A login of one device, under the digest of its token: whoever reads the database can't sign in with it. */
const Logins = collection<Document & { userId: string; expires: Date }>('logins', { indexes: ['userId', 'expires'] });
removeAtNight(Logins, () => ({ expires: { lt: new Date(serverNow()) } }));

const lifetime = 90 * dayMs;

export const digestOf = (token: string): string => createHash('sha256').update(token).digest('hex');

/** A token is too long to be guessed, and of letters and digits alone. */
export const newToken = (): string => randomId(43);

/**
 * Holds an account's sign-in until the transaction ends: nobody else signs in or changes a password or an address
 * meanwhile. Whoever does either holds it first and then looks whether what was checked before still counts.
 */
export const holdSignIn = (userId: string): Promise<void> => lock(`sign-in ${userId}`);

export async function startLogin(userId: string): Promise<LoginAnswer> {
  const token = newToken();
  const expires = new Date(serverNow() + lifetime);
  await Logins.insert({ _id: digestOf(token), userId, expires });
  return { userId, token, expires };
}

/** The login of a token, when it still holds. A login that is in use never ends in the middle of a game. */
export async function heldLogin(token: string): Promise<LoginAnswer | undefined> {
  const login = await Logins.findOne(digestOf(token));
  if (!login || login.expires.getTime() < serverNow()) return undefined;
  let { expires } = login;
  if (expires.getTime() < serverNow() + lifetime - 30 * dayMs) {
    expires = new Date(serverNow() + lifetime);
    await Logins.update(login._id, draft => {
      draft.expires = expires;
    });
  }
  return { userId: login.userId, token, expires };
}

/** Whether a login that has just been made still stands. */
export const isLogin = async (id: string): Promise<boolean> => (await Logins.findOne(id)) !== undefined;

export async function endLogin(id: string): Promise<void> {
  await Logins.remove(id);
}

/** Ends all logins of an account, but for one that may stay. */
export async function endLogins(userId: string, but?: string): Promise<void> {
  await Logins.remove({ userId, ...(but !== undefined && { _id: { not: but } }) });
}

Users.afterRemove(({ _id }) => endLogins(_id));

function signOut(server: Server, login: string): void {
  for (const connection of server.connections) if (connection.login === login) void connection.signedIn(null);
}

/** Signs out the connections whose logins have ended while news from other instances may have been missed. */
async function signOutEnded(server: Server): Promise<void> {
  const present = new Set([...server.connections].flatMap(({ login }) => login ?? []));
  const held = await server.run(() => Logins.find({ _id: { in: [...present] } }, { fields: ['userId'] }));
  for (const { _id } of held) present.delete(_id);
  for (const login of present) signOut(server, login);
}

// Whoever is connected by a login that ends is signed out at once, on every instance.
Logins.afterRemove(({ _id }) => {
  const { server } = serverRunning();
  afterCommit(() => signOut(server, _id));
  return server.bus.tell('login ended', _id);
});

serverPart({
  name: 'logins',
  start(server) {
    server.bus.hear<string>('login ended', logins => {
      for (const { payload } of logins) signOut(server, payload);
    });
    server.bus.onMissed(() => {
      signOutEnded(server).catch(error => logFault('Logins could not be looked through', error));
    });
  },
});
