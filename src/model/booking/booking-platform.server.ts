import { createHmac } from 'node:crypto';
import { z } from 'zod';
import type { BookingDomainSettings } from '#core/settings.ts';
import { askOutside } from '#platform/server/outside.ts';
import { serverRunning } from '#platform/server/running.ts';
import { isSameSecret } from '#platform/server/same-secret.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { BokunConnection } from './booking.ts';
import type { Experience } from './booking-operations.ts';

/** The doors of the booking platform: what it signs, how it is asked, and what its customers sell there. */

const settings = () => serverRunning().server.settings.private;

/** The application's keys for one customer's domain. */
export const applicationAt = (domain: string | undefined): BookingDomainSettings | undefined =>
  settings().BOKUN_SETTINGS?.find(({ DOMAIN }) => DOMAIN === domain);

export const platformAddress = (domain: string, path: string): string =>
  (settings().BOKUN_URL ?? 'https://*.bokun.io').replace('*', domain) + path;

type Parameters = Record<string, string | undefined>;

/** The platform signs all parameters that it sends, in the order of their names. */
export const signatureOf = (parameters: Parameters, { APP_API_SECRET }: BookingDomainSettings): string =>
  createHmac('sha256', APP_API_SECRET)
    .update(
      Object.entries(parameters)
        .filter(([, value]) => value !== undefined)
        .sort(([a], [b]) => (a < b ? -1 : 1))
        .map(([name, value]) => `${name}=${value}`)
        .join('&'),
    )
    .digest('hex');

/** Signatures come in hexadecimal digits or in base64: the platform's own pages name both. */
export function isSigned(parameters: Parameters, hmac: string | undefined, application: BookingDomainSettings) {
  const right = signatureOf(parameters, application);
  const forms = [right, Buffer.from(right, 'hex').toString('base64')];
  return !!hmac && forms.some((form, i) => isSameSecret(i ? hmac : hmac.toLowerCase(), form));
}

/** What a notice names, when it is the platform's own: it signs its own headers, and not the body. */
export function noticeOf(
  headers: Record<string, unknown>,
  application: BookingDomainSettings,
): { bookingId?: string } | undefined {
  const own = Object.entries(headers).filter(([name]) => name.startsWith('x-bokun-'));
  const { 'x-bokun-hmac': hmac, ...signed } = Object.fromEntries(own.map(([name, value]) => [name, String(value)]));
  return isSigned(signed, hmac, application) ? { bookingId: signed['x-bokun-booking-id'] } : undefined;
}

const token = z.looseObject({ access_token: z.string().min(1) });

/** Exchanges the code that a customer's agreement brought; nothing when the platform refuses it. */
export async function exchangeCode(
  { DOMAIN, APP_API_KEY, APP_API_SECRET }: BookingDomainSettings,
  code: string,
): Promise<z.output<typeof token> | undefined> {
  const answer = await askOutside(platformAddress(DOMAIN, '/appstore/oauth/access_token'), {
    method: 'POST',
    json: { client_id: APP_API_KEY, client_secret: APP_API_SECRET, code },
  });
  return answer.ok ? token.safeParse(await answer.json()).data : undefined;
}

/** The platform doesn't take the token any more: its customer has to connect again. */
export class TokenRefused extends Error {}

/** The platform was asked too much at once, as after a long time without an answer: it will tell all of it later. */
export class TooManyQuestions extends Error {}

const graphAnswer = z.object({
  data: z.unknown().optional(),
  errors: z
    .array(z.unknown())
    .nullish()
    .transform(errors => errors ?? []),
});

/**
 * Asks the platform. A question with a field that it doesn't know is refused as a whole: then there are errors and no
 * data. A field that failed is empty, with an error beside it.
 */
export async function askPlatform(
  { domain, access_token = '' }: BokunConnection,
  query: string,
  variables: Record<string, unknown> = {},
): Promise<z.output<typeof graphAnswer>> {
  const answer = await askOutside(platformAddress(domain, '/api/graphql'), {
    method: 'POST',
    headers: { accept: 'application/json', 'X-Bokun-App-Access-Token': access_token },
    json: { query, variables },
  });
  const { status } = answer;
  if (status === 401 || status === 403) throw new TokenRefused(`The booking platform answers ${status} to ${domain}`);
  if (status === 429) throw new TooManyQuestions('The booking platform wants to be asked later');
  // Some servers refuse a wrong question with this status, too.
  if (!answer.ok && status !== 400) throw new Error(`The booking platform answers ${status}`);
  return graphAnswer.parse(await answer.json());
}

const keys = z.object({ accessKey: z.string().min(1), secretKey: z.string().min(1) });

/** The keys of the platform's older interface: they come with the token, or are asked for. */
async function olderKeys(connection: BokunConnection): Promise<z.output<typeof keys> | undefined> {
  const kept = keys.safeParse(connection.legacyApiCredentials).data;
  if (kept) return kept;
  const { data } = await askPlatform(connection, '{ restApiCredentials { accessKey secretKey } }');
  return z.object({ restApiCredentials: keys }).safeParse(data).data?.restApiCredentials;
}

/** Reads from the older interface, which tells more of a booking. Nothing where the customer's keys don't reach. */
export async function readOlder(connection: BokunConnection, path: string): Promise<unknown> {
  const own = await olderKeys(connection);
  if (!own) return undefined;
  const date = new Date(serverNow()).toISOString().slice(0, 19).replace('T', ' ');
  const signature = createHmac('sha1', own.secretKey).update(`${date}${own.accessKey}GET${path}`).digest('base64');
  const answer = await askOutside(platformAddress('api', path), {
    headers: {
      accept: 'application/json',
      'X-Bokun-Date': date,
      'X-Bokun-AccessKey': own.accessKey,
      'X-Bokun-Signature': signature,
    },
  });
  if (answer.status === 401 || answer.status === 403) return undefined;
  if (answer.status === 429) throw new TooManyQuestions('The booking platform wants to be asked later');
  if (!answer.ok) throw new Error(`The booking platform's older interface answers ${answer.status}`);
  return answer.json();
}

export const platformId = z.union([z.string(), z.number()]).transform(String);

const named = z
  .object({ id: platformId, name: z.string().nullish() })
  .transform(({ id, name }) => ({ id, name: name ?? id }));
const experiences = z.object({
  experiences: z.object({
    edges: z.array(
      z.object({
        node: z.intersection(
          named,
          z.object({
            // Products that are sold in one way alone have none.
            rates: z
              .array(named)
              .nullish()
              .transform(rates => rates ?? []),
          }),
        ),
      }),
    ),
    pageInfo: z.object({ hasNextPage: z.boolean(), endCursor: z.string().nullish() }),
  }),
});

export async function fetchExperiences(
  connection: BokunConnection,
  after: string | null = null,
): Promise<{ node: Experience }[]> {
  const { data, errors } = await askPlatform(
    connection,
    `query ($after: String) { experiences(first: 100, after: $after) {
      edges { node { id name rates { id name } } } pageInfo { hasNextPage endCursor } } }`,
    { after },
  );
  const { edges, pageInfo } = experiences.parse(data).experiences;
  // A product whose rates the platform fails to tell would seem to be sold in one way alone.
  const told = edges.filter(({ node }) => node.rates.length || !errors.length);
  const isMore = pageInfo.hasNextPage && pageInfo.endCursor;
  return isMore ? [...told, ...(await fetchExperiences(connection, pageInfo.endCursor))] : told;
}
