import { createHmac } from 'node:crypto';
import { z } from 'zod';
import type { BookingDomainSettings } from '#core/settings.ts';
import { askOutside, askOutsideForJson } from '#platform/server/outside.ts';
import { serverRunning } from '#platform/server/running.ts';
import { isSameSecret } from '#platform/server/same-secret.ts';
import type { BokunConnection } from './booking.ts';
import type { Experience } from './booking-operations.ts';

/** The client of the booking platform. What the platform prescribes stands in this file alone. */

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

export function isSigned(parameters: Parameters, hmac: string | undefined, application: BookingDomainSettings) {
  return isSameSecret(hmac?.toLowerCase() ?? '', signatureOf(parameters, application));
}

/** The booking of a notice, when the notice is the platform's own: it signs its own headers. */
export function noticedBooking(headers: Record<string, unknown>, application: BookingDomainSettings) {
  const own = Object.entries(headers).filter(([name]) => name.startsWith('x-bokun-'));
  const { 'x-bokun-hmac': hmac, ...signed } = Object.fromEntries(own.map(([name, value]) => [name, String(value)]));
  return isSigned(signed, hmac, application) ? signed['x-bokun-booking-id'] : undefined;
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

async function query<T>(
  { domain, access_token = '' }: BokunConnection,
  query: string,
  variables: Record<string, unknown>,
  data: z.ZodType<T>,
): Promise<T> {
  const answer = await askOutsideForJson(platformAddress(domain, '/api/graphql'), {
    method: 'POST',
    headers: { 'X-Bokun-App-Access-Token': access_token },
    json: { query, variables },
  });
  return z.object({ data }).parse(answer).data;
}

const named = { id: z.coerce.string(), name: z.string() };
const experiences = z.object({
  experiences: z.object({
    edges: z.array(z.object({ node: z.object({ ...named, rates: z.array(z.object(named)) }) })),
    pageInfo: z.object({ hasNextPage: z.boolean(), endCursor: z.string().nullish() }),
  }),
});

export async function fetchExperiences(
  connection: BokunConnection,
  after: string | null = null,
): Promise<{ node: Experience }[]> {
  const answer = await query(
    connection,
    `query ($after: String) { experiences(first: 100, after: $after) {
      edges { node { id name rates { id name } } } pageInfo { hasNextPage endCursor } } }`,
    { after },
    experiences,
  );
  const { edges, pageInfo } = answer.experiences;
  const isMore = pageInfo.hasNextPage && pageInfo.endCursor;
  return isMore ? [...edges, ...(await fetchExperiences(connection, pageInfo.endCursor))] : edges;
}

const booking = z.object({
  id: z.coerce.string(),
  confirmationCode: z.string(),
  status: z.string(),
  /** The booked day; none for a voucher. */
  date: z.string().nullish(),
  experience: z.object({ id: z.coerce.string() }),
  rate: z.object({ id: z.coerce.string() }),
  totalParticipants: z.number(),
  customer: z.object({ email: z.string().nullish(), language: z.string().nullish() }).nullish(),
});
export type PlatformBooking = z.output<typeof booking>;

export async function fetchBooking(connection: BokunConnection, id: string): Promise<PlatformBooking | null> {
  const answer = await query(
    connection,
    `query ($id: ID!) { experienceBooking(id: $id) { id confirmationCode status date
      experience { id } rate { id } totalParticipants customer { email language } } }`,
    { id },
    z.object({ experienceBooking: booking.nullable() }),
  );
  return answer.experienceBooking;
}
