import { FALLBACK_THEME } from '#core/fallback-theme.ts';
import { hashPassword } from '#platform/server/accounts/passwords.ts';
import { createAccount } from '#platform/server/accounts/records.ts';
import { inPartition, lock, transaction } from '#platform/server/binding.ts';
import { log } from '#platform/server/log.ts';
import { serverPart } from '#platform/server/parts.ts';
import { serverRunning } from '#platform/server/running.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import { Users } from '#platform/shared/users.ts';
import { isStrongPassword } from './office/registration.ts';
import { isFallback, Themes } from './office/themes.ts';
import { TrovelRoot } from './partitions.ts';

declare module '#platform/shared/settings.ts' {
  interface PrivateSettings {
    /**
     * The operator's first account, made in an empty database. Name and password that are missing here are made at
     * random; links for a new password go to its e-mail address.
     */
    FIRST_ACCOUNT?: { username?: string; password?: string; email?: string };
  }
}

/** Gives an empty database what nothing works without, and tells in the log how to sign in. */
export async function prepareEmptyDatabase(): Promise<void> {
  const { FIRST_ACCOUNT: wished = {} } = serverRunning().server.settings.private;
  const { username = `root-${randomId(5)}`, password = randomId(16), email } = wished;
  const isFirst = !(await Users.count());
  if (isFirst && wished.password !== undefined && !isStrongPassword(wished.password)) {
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
      if (!wished.password) log(`First account: user name ${username}, password ${password}`);
    }),
  );
}

serverPart({ name: 'first start', start: prepareEmptyDatabase });
