import { FALLBACK_THEME } from '#core/fallback-theme.ts';
import { matchesPattern } from '#core/patterns.ts';
import { userNamed } from '#platform/server/accounts/names.ts';
import { hashPassword } from '#platform/server/accounts/passwords.ts';
import { createAccount } from '#platform/server/accounts/records.ts';
import { log, logFault } from '#platform/server/log.ts';
import { inPartition, lock, transaction } from '#platform/server/partitions-and-locks.ts';
import { serverRunning } from '#platform/server/running.ts';
import { serverPart } from '#platform/server/server-parts.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import { hasRole, plainName, type User, Users } from '#platform/shared/users.ts';
import { isStrongPassword } from './office/registration.ts';
import { isFallback, Themes } from './office/themes.ts';
import { TrovelRoot } from './partitions.ts';

declare module '#platform/shared/settings.ts' {
  interface PrivateSettings {
    /**
     * The operator's first account, made in an empty database. Name and password that are missing here are made at
     * random; links for a new password go to its e-mail address. An account that was made without one gets it at the next
     * start.
     */
    FIRST_ACCOUNT?: { username?: string; password?: string; email?: string };
  }
}

/** Gives an empty database what nothing works without, and tells in the log how to sign in. */
export async function prepareEmptyDatabase(): Promise<void> {
  const { FIRST_ACCOUNT: wished = {} } = serverRunning().server.settings.private;
  const username = wished.username || `root-${randomId(5)}`;
  const password = wished.password || randomId(16);
  const { email } = wished;
  const isFirst = !(await Users.count());
  if (isFirst && wished.password && !isStrongPassword(wished.password)) {
    const rule = 'at least 8 characters, with a digit, a small and a capital letter';
    throw new Failure('first-account', `The setting FIRST_ACCOUNT needs a better password: ${rule}`);
  }
  const hashed = isFirst ? await hashPassword(password) : undefined;
  await inPartition(TrovelRoot, () =>
    transaction(async () => {
      // Several instances may start on one new database.
      await lock('first start');
      if (!(await Themes.count(isFallback))) {
        const now = serverNow();
        await Themes.insert({ ...FALLBACK_THEME, createdAt: now, lastUpdated: now });
      }
      if (!hashed || (await Users.count())) return;
      const emails = email ? [{ address: email, verified: true }] : undefined;
      await createAccount({ username, roles: [{ role: 'root' }], ...(emails && { emails }) }, { hashed });
      // The log has the password before the account stands: a start that is broken off leaves none that nobody can use.
      log(`First account: user name ${username}${wished.password ? '' : `, password ${password}`}`);
      log(
        'Make an account for your company first ("New customer" under "Settings"), and your games with that: then colleagues see them',
      );
      log(
        'The database was empty, and a new installation begins in it. If there were games before, end this server: DATABASE_URL or DATA leads elsewhere',
      );
    }),
  );
}

/** The operator's account that lacks an address, or why none can get this one. */
async function operatorWithoutAddress(email: string, username?: string): Promise<User | string> {
  if (!matchesPattern('email', email)) return 'it isn’t written like one';
  // An operator's user name may be the address.
  const holder = await userNamed(email);
  const isMeant = hasRole(holder, 'root') && (!username || plainName(username) === plainName(email));
  if (holder && !isMeant) return 'it belongs to another account';
  const name = holder?.username ?? username;
  const operators = (await Users.find({ group: TrovelRoot })).filter(user => hasRole(user, 'root'));
  const meant = name
    ? operators.filter(user => user.username && plainName(user.username) === plainName(name))
    : operators;
  const [operator, another] = meant;
  if (!operator) return username ? `no account of yours is called "${username}"` : 'no account is the operator’s';
  if (another) return `"username" has to say whose it is: ${meant.map(user => user.username).join(' or ')}`;
  return operator.emails?.length ? `"${operator.username}" has another one` : operator;
}

/** Gives the settings' address to the first account, and tells what came of it; nothing where that has one already. */
async function addressFirstAccount(email: string, username?: string): Promise<string | undefined> {
  await lock('first start');
  const holder = await userNamed(email);
  if (hasRole(holder, 'root') && holder?.emails?.length) return undefined;
  const found = await operatorWithoutAddress(email, username);
  if (typeof found === 'string') return `No account gets the address in FIRST_ACCOUNT: ${found}`;
  await Users.update(found._id, user => {
    user.emails = [{ address: email, verified: true }];
  });
  return `The account "${found.username}" has the address in FIRST_ACCOUNT now: "Forgot your password?" sends a link there`;
}

/** Who lost the first password gets in again by a link to the address that the settings name since. */
export async function letOperatorIn(): Promise<void> {
  const { username, email } = serverRunning().server.settings.private.FIRST_ACCOUNT ?? {};
  if (!email) return;
  try {
    const news = await inPartition(TrovelRoot, () => transaction(() => addressFirstAccount(email, username)));
    if (news) log(news);
  } catch (error) {
    logFault('No account gets the address in FIRST_ACCOUNT', error);
  }
}

serverPart({
  name: 'first start',
  async start() {
    await prepareEmptyDatabase();
    await letOperatorIn();
  },
});
