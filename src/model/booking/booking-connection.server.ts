import { z } from 'zod';
import { i18n } from '#core/i18n/i18n.ts';
import type { BookingDomainSettings } from '#core/settings.ts';
import { loginMethod } from '#platform/server/accounts/login-methods.ts';
import { userByPassword } from '#platform/server/accounts/passwords.ts';
import { job } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { transaction } from '#platform/server/partitions-and-locks.ts';
import { publication } from '#platform/server/publications.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import { stage } from '#platform/shared/server-work.ts';
import { hasRole, Users } from '#platform/shared/users.ts';
import { refuseUnless } from '../access.ts';
import { makeKnown } from '../office/strangers.server.ts';
import { published } from '../published.ts';
import { GameSettings, Integrations } from './booking.ts';
import { connectionOf } from './booking-customers.server.ts';
import {
  confirmBokunOauth,
  fetchBokunExperiences,
  getBokunUrl,
  knowCustomer,
  platformQuery,
  within,
} from './booking-operations.ts';
import {
  applicationAt,
  askPlatform,
  exchangeCode,
  fetchExperiences,
  isSigned,
  platformAddress,
} from './booking-platform.server.ts';
import { askAgain } from './booking-reception.server.ts';

/** The pages of the booking platform show a failure's code. */
const refusal = (text: string) => new Failure(text, '');
const noSettings = 'No settings found!';

const bokunLogin = z.object({
  username: z.string().max(300),
  password: z.string().max(300),
  bokunData: platformQuery('domain', 'hmac', 'timestamp', 'user'),
});

/**
 * Whether the platform has sent these parameters. It signs all of them, also those that it may add one day; an address may
 * have got others on its way.
 */
function isFromPlatform<Known extends string>(
  { hmac, ...sent }: Partial<Record<string, string>>,
  known: readonly Known[],
  application: BookingDomainSettings,
): boolean {
  const expected = Object.fromEntries(known.map(name => [name, sent[name]]));
  return [sent, expected].some(signed => isSigned(signed, hmac, application));
}

/** Signs in somebody whom the platform sent, and notes that this account wants to be connected to it. */
loginMethod('bokunLogin', bokunLogin, async ({ username, password, bokunData }, address) => {
  // The page adds a code of its own.
  const { randomCode, ...sent } = bokunData;
  const application = applicationAt(sent.domain);
  const isSent = !!application && isFromPlatform(sent, ['domain', 'timestamp', 'user'], application);
  if (!isSent) throw new Failure(403, 'The booking platform sent nobody');
  const userId = await userByPassword(username, password, address);
  const asked = { code: randomId(32), isPending: true, started: serverNow() };
  const domain = application.DOMAIN;
  const isKnown = await Integrations.updateMany({ userId, 'bokun.domain': domain }, connection => {
    Object.assign(connection, asked);
  });
  if (!isKnown) await Integrations.insert({ ...asked, userId, supplier: 'BOKUN', bokun: { domain } });
  return userId;
});

Users.afterRemove(({ _id: userId }) => Integrations.remove({ userId }));

getBokunUrl.serve(async ({ userId }, currentUrl) => {
  const connection = userId && (await Integrations.findOne({ userId }, { sort: { started: -1 } }));
  if (!connection || !currentUrl) throw refusal("You can't perform this action right now!");
  const application = applicationAt(connection.bokun.domain);
  if (!application) throw refusal(noSettings);
  const { DOMAIN, APP_API_KEY, APP_SCOPE } = application;
  const back = encodeURIComponent(`${currentUrl}bokun`);
  const query = `client_id=${APP_API_KEY}&scope=${APP_SCOPE}&redirect_uri=${back}&state=${connection.code}`;
  return `${platformAddress(DOMAIN, '/appstore/oauth/authorize')}?${query}`;
});

confirmBokunOauth.serve(async (_call, sent) => {
  const { domain, state = '', timestamp, code = '' } = sent;
  const application = applicationAt(domain);
  if (!application) throw refusal(noSettings);
  const isGenuine = isFromPlatform(sent, ['domain', 'state', 'timestamp', 'code'], application);
  // The platform takes each code once.
  const answer = isGenuine && (await stage(() => exchangeCode(application, code)));
  const asked = { code: state, supplier: 'BOKUN', 'bokun.domain': application.DOMAIN } as const;
  const isDone =
    answer &&
    (await transaction(() =>
      Integrations.updateMany(asked, connection => {
        connection.isPending = false;
        Object.assign(connection.bokun, { timestamp }, answer);
      }),
    ));
  if (!isDone) throw refusal(i18n.__('login_oauth_not_found', {}, 'en'));
  await askAgain(application.DOMAIN);
  await noteFields.schedule('fields of bookings', new Date(serverNow()), application.DOMAIN);
});

/** No list of the platform's fields is published. So the log names them, for whoever has to find what a booking lacks. */
const noteFields = job<string>(
  'fields of bookings',
  async domain => {
    const connection = await connectionOf(domain);
    if (!connection) return;
    const types = ['Booking', 'ExperienceBooking', 'Customer'];
    const questions = types.map(name => `${name}: __type(name: "${name}") { fields { name } }`);
    const { data } = await askPlatform(connection.bokun, `{ ${questions.join(' ')} }`);
    log('The booking platform knows these fields', { data });
  },
  { outside: 'booking platform', attempts: 3 },
);

knowCustomer.serve(makeKnown);

fetchBokunExperiences.serve(async (call, domain) => {
  const user = await call.user();
  const connection = await connectionOf(domain, hasRole(user, 'root') ? {} : { userId: call.userId ?? '' });
  refuseUnless(!!connection, 403, 'fetchBokunExperiences - Unauthorized');
  return { data: { data: { experiences: { edges: await fetchExperiences(connection.bokun) } } } };
});

/** What the office sees of a connection: not the platform's tokens, nor the state of a request that is under way. */
const connectionView = ['userId', 'supplier', 'isPending', 'bokun.domain'] as const;

publication(published.Integrations, {}, ({ user }) =>
  user ? [Integrations.query(hasRole(user, 'root') ? {} : { userId: user._id }, { fields: connectionView })] : [],
);

publication(published.GameSettings, {}, ({ user }) =>
  user && hasRole(user, 'root', 'admin') ? [GameSettings.query(within(user), { fields: 'all' })] : [],
);
