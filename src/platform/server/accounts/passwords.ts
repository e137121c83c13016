import { randomBytes, type ScryptOptions, scrypt, scryptSync } from 'node:crypto';
import { promisify } from 'node:util';
import { isSameSecret } from '#platform/server/same-secret.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { Failure } from '#platform/shared/failures.ts';
import { plainName, type User, Users } from '#platform/shared/users.ts';
import { customerNetworkOf, limitGuesses } from '../guesses.ts';
import { transaction } from '../partitions-and-locks.ts';
import { Turns } from '../turns.ts';
import { knowsNetwork, noteNetwork } from './known-networks.ts';
import { endLogins, holdSignIn } from './logins.ts';
import { userNamed } from './names.ts';
import { endTickets } from './tickets.ts';

/** A password's digest, under the id of its account. No account holds it, so whoever may see one doesn't see it. */
interface Password extends Document {
  salt: string;
  hash: string;
  cost: ScryptOptions;
}
const Passwords = collection<Password>('passwords');

const costs = {
  /** Each check of a chosen password takes a sixth of a second: little for its owner, far too much for who guesses. */
  chosen: { N: 2 ** 14, r: 8, p: 5 },
  /** A code that the server drew opens nothing elsewhere, and a whole group signs in with it in the same minute. */
  drawn: { N: 2, r: 8, p: 1 },
} satisfies Record<string, ScryptOptions>;

const derive = promisify<string, string, number, ScryptOptions, Buffer>(scrypt);

// Two digests at a time: the process's other threads have files to read while a whole event signs in.
const lines: Promise<unknown>[] = [Promise.resolve(), Promise.resolve()];

async function hashOf(
  password: string,
  { salt, cost }: Omit<HashedPassword, 'hash'>,
  goOn = () => {},
): Promise<string> {
  const typed = password.normalize('NFKC');
  // A drawn code takes microseconds: a group that signs in needn't stand behind everybody's passwords.
  if (cost.N === costs.drawn.N) {
    goOn();
    return scryptSync(typed, salt, 32, cost).toString('base64url');
  }
  const hashed = Promise.resolve(lines.shift()).then(() => {
    goOn();
    return derive(typed, salt, 32, cost);
  });
  lines.push(hashed.catch(() => {}));
  return (await hashed).toString('base64url');
}

const turns = new Turns();

/**
 * Checks and makes passwords one after the other for each network: however many somebody sends, those of others wait
 * for one of them.
 */
export const inTurnOf = <T>(address: string, work: () => Promise<T>): Promise<T> =>
  turns.take(customerNetworkOf(address), work);

export type HashedPassword = Omit<Password, '_id'>;

/**
 * Hashing a chosen password takes long, so it comes before the first change: a transaction that has begun can't wait.
 */
export async function hashPassword(password: string, kind: keyof typeof costs = 'chosen'): Promise<HashedPassword> {
  const salt = randomBytes(16).toString('base64url');
  const cost = costs[kind];
  return { salt, hash: await hashOf(password, { salt, cost }), cost };
}

/** Ends all logins and links of the account, but for one login that may stay. */
export const setPassword = (userId: string, hashed: HashedPassword, login?: string): Promise<void> =>
  transaction(async () => {
    await holdSignIn(userId);
    await Passwords.remove(userId);
    await Passwords.insert({ _id: userId, ...hashed });
    await endLogins(userId, login);
    await endTickets(userId);
  });

/** Refuses a password that was right when it was checked, and has been changed since. */
export async function holdPassword({ _id, hash }: Password, refusal = wrongOldPassword): Promise<void> {
  await holdSignIn(_id);
  if ((await Passwords.findOne(_id))?.hash !== hash) throw refusal();
}

const wrongOldPassword = () => new Failure(403, 'The old password is incorrect');
const wrongPassword = () => new Failure(403, 'Incorrect user name or password');

/** A password that the account's owner chose: it is fresh from now on. */
export async function choosePassword(userId: string, hashed: HashedPassword, login?: string): Promise<void> {
  await setPassword(userId, hashed, login);
  await Users.update(userId, user => {
    user.passwordLastUpdated = Math.floor(serverNow() / 1000);
  });
}

Users.afterRemove(({ _id }) => Passwords.remove(_id));

const nobodys: Password = { _id: '', salt: '', hash: '', cost: costs.chosen };

/** The digest that the password has, when it is this account's. */
async function checkPassword(userId: string | undefined, password: string, goOn?: () => void) {
  // An account that isn't there takes as long, so that nobody finds out which ones are.
  const known = (userId && (await Passwords.findOne(userId))) || nobodys;
  // Some forms used to store a password without the blanks at its ends. Codes are drawn in capitals, however they are typed.
  const isDrawn = known.cost.N === costs.drawn.N;
  for (const typed of new Set([password, password.trim(), ...(isDrawn ? [password.trim().toUpperCase()] : [])])) {
    if (isSameSecret(await hashOf(typed, known, goOn), known.hash)) return known;
  }
  return undefined;
}

const hasDrawnCode = async ({ _id }: User): Promise<boolean> =>
  (await Passwords.findOne(_id))?.cost.N === costs.drawn.N;

let isOpen: (user: User) => boolean = () => false;

/** Says which accounts have a password that anybody can read: nobody's wrong tries keep others out of them. */
export function openAccounts(of: typeof isOpen): void {
  isOpen = of;
}

/** The id of the account with this user name or e-mail address and this password. */
export async function userByPassword(name: string, password: string, address: string): Promise<string> {
  const user = await userNamed(name);
  const isKnown = !!user && (await knowsNetwork(user._id, address));
  // Hundreds type a drawn code, and some mistype it. Its length protects it: no count may lock them all out.
  const at = user && (await hasDrawnCode(user)) ? undefined : (user?._id ?? plainName(name));
  const check = () =>
    limitGuesses('password', { at, from: address, isKnown, endsForAll: !user || !isOpen(user) }, async goOn => {
      const checked = await checkPassword(user?._id, password, goOn);
      if (!user || !checked) throw wrongPassword();
      await holdPassword(checked, wrongPassword);
      await noteNetwork(user._id, address);
      return user._id;
    });
  return at === undefined ? check() : inTurnOf(address, check);
}

export const isOldPassword = () => new Failure(422, 'The new password is the old one');

/** Refuses the old password as the new one: nobody renews an expired password by typing it again. */
export async function requireOther(userId: string, newPassword: string): Promise<void> {
  if (await checkPassword(userId, newPassword)) throw isOldPassword();
}

/** Refuses a wrong password of a known account, and gives the digest of the right one. */
export const requirePassword = (userId: string, password: string, address: string): Promise<Password> =>
  limitGuesses('own password', { at: userId, from: address }, async goOn => {
    const checked = await checkPassword(userId, password, goOn);
    if (!checked) throw wrongOldPassword();
    return checked;
  });
