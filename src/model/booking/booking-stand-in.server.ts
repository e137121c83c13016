import { setTimeout as sleep } from 'node:timers/promises';
import Fastify from 'fastify';
import type { BookingDomainSettings } from '#core/settings.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { randomId } from '#platform/shared/ids.ts';
import { type PlatformBooking, signatureOf } from './booking-platform.server.ts';

const experience = { id: '11', name: 'City tour', rates: [{ id: '21', name: 'Team' }] };

const page = (body: string) =>
  `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Bookings</title>${body}`;

/**
 * A small booking platform for tests and developers, with one customer, who sells one tour. `games` is the address of the
 * server that it works with. Its start page opens the connection and books.
 */
export async function startBookingPlatform(application: BookingDomainSettings, games: () => string, port = 0) {
  const { DOMAIN: domain, APP_API_KEY, APP_API_SECRET } = application;
  const bookings = new Map<string, PlatformBooking>();
  const codes = new Set<string>();
  const tokens = new Set<string>();
  /** Milliseconds by which the next answers about bookings come late. */
  const late: number[] = [];
  const http = Fastify({ forceCloseConnections: true });

  /** The query of an address to which the platform sends somebody. */
  const signed = (parameters: Record<string, string>) => {
    const all = { domain, timestamp: String(serverNow()), ...parameters };
    return new URLSearchParams({ ...all, hmac: signatureOf(all, application) });
  };

  /** Books, or changes the booking of this id, and gives the headers of the notice about it. */
  function book(more: Partial<PlatformBooking> = {}): Record<string, string> {
    const { id = String(bookings.size + 1) } = more;
    bookings.set(id, {
      id,
      confirmationCode: `TOUR-${id}`,
      status: 'CONFIRMED',
      date: new Date(serverNow()).toISOString().slice(0, 10),
      experience: { id: experience.id },
      rate: { id: '21' },
      totalParticipants: 4,
      customer: { email: 'guest@example.com', language: 'en' },
      ...more,
    });
    const headers = { 'x-bokun-apikey': APP_API_KEY, 'x-bokun-booking-id': id, 'x-bokun-topic': 'bookings/create' };
    return { ...headers, 'x-bokun-hmac': signatureOf(headers, application) };
  }

  const notify = (headers: Record<string, string>) =>
    fetch(`${games()}/bookings/${domain}`, { method: 'POST', headers });

  http.get('/', async (_request, reply) => {
    const connect = escapeHtml(`${games()}/oauth/?${signed({ user: '1' })}`);
    return reply
      .type('text/html')
      .send(
        page(`<p><a href="${connect}">Connect</a></p><form method="post" action="/book"><button>Book</button></form>`),
      );
  });
  // Forms send a body, which isn't read.
  http.addContentTypeParser('*', async () => null);
  http.post('/book', async (_request, reply) => {
    const { status } = await notify(book());
    return reply.type('text/html').send(page(`<p>Booked; the answer was ${status}. <a href="/">Back</a></p>`));
  });

  http.get<{ Querystring: { redirect_uri: string; state: string } }>(
    `/${domain}/appstore/oauth/authorize`,
    async ({ query: { redirect_uri, state } }, reply) => {
      const code = randomId();
      codes.add(code);
      // The address of a page on a developer's machine comes without its port.
      return reply.redirect(`${games()}${new URL(redirect_uri).pathname}?${signed({ state, code })}`);
    },
  );
  http.post<{ Body: Record<string, string> }>(
    `/${domain}/appstore/oauth/access_token`,
    async ({ body: { client_id, client_secret, code = '' } }, reply) => {
      const isRight = client_id === APP_API_KEY && client_secret === APP_API_SECRET && codes.delete(code);
      if (!isRight) return reply.code(400).send({ error: 'invalid_grant' });
      const access_token = randomId(32);
      tokens.add(access_token);
      return { access_token, scope: application.APP_SCOPE };
    },
  );
  http.post<{ Body: { variables: { id?: string } } }>(`/${domain}/api/graphql`, async (request, reply) => {
    if (!tokens.has(String(request.headers['x-bokun-app-access-token']))) return reply.code(401).send({});
    const { id } = request.body.variables;
    if (id) {
      const answer = { data: { experienceBooking: bookings.get(id) ?? null } };
      await sleep(late.shift() ?? 0);
      return answer;
    }
    return { data: { experiences: { edges: [{ node: experience }], pageInfo: { hasNextPage: false } } } };
  });

  const url = await http.listen({ port, host: '127.0.0.1' });
  return {
    url,
    settings: { BOKUN_URL: `${url}/*`, BOKUN_SETTINGS: [application] },
    signed,
    book,
    notify,
    late,
    close: () => http.close(),
  };
}
