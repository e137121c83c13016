import { createHmac } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import Fastify from 'fastify';
import { buildSchema, graphql } from 'graphql';
import type { BookingDomainSettings } from '#core/settings.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { randomId } from '#platform/shared/ids.ts';
import { signatureOf } from './booking-platform.server.ts';
import { numberIn } from './platform-values.server.ts';

/** What the platform can be asked. It refuses a question with any other field. */
const schema = buildSchema(`
  enum BookingStatus {
    Cart Requested Reserved Confirmed Timeout Aborted Cancelled Error Arrived NoShow Rejected
  }
  type Rate { id: ID! name: String }
  type Experience { id: ID! name: String timeZone: String rates: [Rate!] }
  type ExperienceBooking {
    id: ID! reference: String bookingStatus: BookingStatus totalPassengerCount: Int experience: Experience
    zonedStartDateAndTime: String startDateAndTime: String childComboBookings: [ExperienceBooking!]
  }
  type Customer { emailAddress: String }
  type Booking {
    id: ID! confirmationCode: String status: BookingStatus customer: Customer experienceBookings: [ExperienceBooking!]
  }
  type Edge { node: Experience! }
  type PageInfo { hasNextPage: Boolean! endCursor: String }
  type Experiences { edges: [Edge!]! pageInfo: PageInfo! }
  type Keys { accessKey: String secretKey: String }
  type Query {
    booking(id: ID!): Booking
    experiences(first: Int, after: String): Experiences!
    restApiCredentials: Keys
  }
`);

/** An id as the platform writes it. */
export const opaqueId = (type: string, number: string | number): string =>
  Buffer.from(`${type}:${number}`).toString('base64');

/** Its products; the last one is sold in one way alone. */
const products = [
  { id: '11', name: 'City tour', rates: [{ id: '21', name: 'Team' }] },
  { id: '12', name: 'Museum', rates: null },
];
const shownProduct = ({ id, name, rates }: (typeof products)[number], fault?: Fault) => ({
  id: opaqueId('Experience', id),
  name,
  timeZone: 'Europe/Amsterdam',
  rates() {
    if (fault === 'no rates') throw new Error('The price list is busy');
    return rates?.map(rate => ({ ...rate, id: opaqueId('Rate', rate.id) }));
  },
});

interface SoldTour {
  id: string;
  /** The numbers of the product and of its rate, which may be empty. */
  experience: string;
  rate: string;
  /** "YYYY-MM-DD"; null for a pass. */
  date: string | null;
  people: number;
  status: string;
  /** The tours of which a combined one is made up. */
  parts?: SoldTour[];
}

interface Sold {
  id: string;
  status: string;
  email: string | null;
  language: string;
  tours: SoldTour[];
}

/** What somebody books: one tour, unless it names several. */
export type Wish = Partial<Omit<Sold, 'tours' | 'status'> & Omit<SoldTour, 'id'>> & { tours?: Partial<SoldTour>[] };

/** How an answer may go wrong. */
export type Fault = 'errors' | 'null' | 'no day' | 'no address' | 'no rates';

const shownTour = (tour: SoldTour, fault?: Fault): object => ({
  id: opaqueId('ExperienceBooking', tour.id),
  reference: `TOUR-${tour.id}`,
  bookingStatus: tour.status,
  totalPassengerCount: tour.people,
  experience: { id: opaqueId('Experience', tour.experience), timeZone: 'Europe/Amsterdam' },
  zonedStartDateAndTime: () => {
    if (fault === 'no day') throw new Error('The calendar is busy');
    return tour.date && `${tour.date}T14:00+01:00[Europe/Amsterdam]`;
  },
  childComboBookings: tour.parts?.map(part => shownTour(part)),
});

const page = (body: string) =>
  `<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Bookings</title>${body}`;

/**
 * A small booking platform for tests and developers, with one customer. `games` is the address of the server that it works
 * with. Its start page opens the connection and books.
 */
export async function startBookingPlatform(application: BookingDomainSettings, games: () => string, port = 0) {
  const { DOMAIN: domain, APP_API_KEY, APP_API_SECRET } = application;
  const carts = new Map<string, Sold>();
  const codes = new Set<string>();
  const tokens = new Set<string>();
  const keys = { accessKey: randomId(), secretKey: randomId(32) };
  /** Milliseconds by which the next answers about bookings come late. */
  const late: number[] = [];
  /** What goes wrong with the next answers about bookings and products. */
  const faults: Fault[] = [];
  /** The statuses with which the older interface refuses its next answers. */
  const refusals: number[] = [];
  const http = Fastify({ forceCloseConnections: true });

  /** The query of an address to which the platform sends somebody. */
  const signed = (parameters: Record<string, string>) => {
    const all = { domain, timestamp: String(serverNow()), ...parameters };
    return new URLSearchParams({ ...all, hmac: signatureOf(all, application) });
  };

  /** The headers of a notice: what it is about, and perhaps the number of a booking. */
  function notice(topic: string, id?: string): Record<string, string> {
    const headers = {
      'x-bokun-apikey': APP_API_KEY,
      'x-bokun-topic': topic,
      'x-bokun-vendor-id': opaqueId('Vendor', 1),
      ...(id && { 'x-bokun-booking-id': opaqueId('Booking', id).replace(/=+$/, '') }),
    };
    return { ...headers, 'x-bokun-hmac': signatureOf(headers, application) };
  }

  /** Books, or changes the booking of this number, which it gives. */
  function book({
    id = String(carts.size + 1),
    email = 'guest@example.com',
    language = 'en',
    ...wish
  }: Wish = {}): string {
    const { tours = [wish] } = wish;
    const date = new Date(serverNow()).toISOString().slice(0, 10);
    const usual = { experience: '11', rate: '21', date, people: 4, status: 'Confirmed' };
    const sold = tours.map((tour, i) => ({ id: `${id}0${i + 1}`, ...usual, ...tour }));
    const status = sold.every(tour => tour.status === 'Cancelled') ? 'Cancelled' : 'Confirmed';
    carts.set(id, { id, email, language, status, tours: sold });
    return id;
  }

  /** Sends a notice, and gives the status of the answer. The platform gives up after five seconds. */
  async function notify(headers: Record<string, string>): Promise<number> {
    const body = JSON.stringify({ timestamp: serverNow() });
    const json = { 'content-type': 'application/json', ...headers };
    const signal = AbortSignal.timeout(5000);
    return (await fetch(`${games()}/bookings/${domain}`, { method: 'POST', headers: json, body, signal })).status;
  }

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
    const status = await notify(notice('bookings/create', book()));
    return reply.type('text/html').send(page(`<p>Booked; the answer was ${status}. <a href="/">Back</a></p>`));
  });

  http.get<{ Querystring: { redirect_uri: string; state: string } }>(
    `/${domain}/appstore/oauth/authorize`,
    async ({ query: { redirect_uri, state } }, reply) => {
      const code = randomId();
      codes.add(code);
      // The address of a page on a developer's machine comes without its port.
      return reply.redirect(`${games()}${new URL(redirect_uri).pathname}?${signed({ state, code, locale: 'en' })}`);
    },
  );
  http.post<{ Body: Record<string, string> }>(
    `/${domain}/appstore/oauth/access_token`,
    async ({ body: { client_id, client_secret, code = '' } }, reply) => {
      const isRight = client_id === APP_API_KEY && client_secret === APP_API_SECRET && codes.delete(code);
      if (!isRight) return reply.code(400).send({ error: 'invalid_grant' });
      const access_token = randomId(32);
      tokens.add(access_token);
      return { access_token, scope: application.APP_SCOPE, vendor_id: opaqueId('Vendor', 1) };
    },
  );

  /** What can be asked, as the schema names it. */
  const answers = {
    async booking({ id }: { id: string }) {
      const sold = carts.get(numberIn(id));
      const fault = faults.shift();
      await sleep(late.shift() ?? 0);
      if (fault === 'errors') throw new Error('Internal error');
      if (!sold || fault === 'null') return null;
      return {
        id,
        confirmationCode: `CART-${sold.id}`,
        status: sold.status,
        customer: {
          emailAddress() {
            if (fault === 'no address') throw new Error('The address book is busy');
            return sold.email;
          },
        },
        experienceBookings: sold.tours.map(tour => shownTour(tour, fault)),
      };
    },
    experiences() {
      const fault = faults.shift();
      return {
        edges: products.map(product => ({ node: shownProduct(product, fault) })),
        pageInfo: { hasNextPage: false },
      };
    },
    restApiCredentials: keys,
  };
  http.post<{ Body: { query: string; variables?: Record<string, unknown> } }>(
    `/${domain}/api/graphql`,
    async ({ headers, body: { query, variables } }, reply) => {
      if (!tokens.has(String(headers['x-bokun-app-access-token']))) return reply.code(401).send({});
      return graphql({ schema, source: query, rootValue: answers, variableValues: variables });
    },
  );

  // The older interface, which tells what the other one lacks.
  http.get<{ Params: { id: string } }>('/api/booking.json/booking/:id', async ({ headers, params: { id } }, reply) => {
    const refusal = refusals.shift();
    if (refusal) return reply.code(refusal).send({});
    const signedText = `${headers['x-bokun-date']}${keys.accessKey}GET/booking.json/booking/${id}`;
    const signature = createHmac('sha1', keys.secretKey).update(signedText).digest('base64');
    if (headers['x-bokun-signature'] !== signature) return reply.code(401).send({});
    const sold = carts.get(id);
    if (!sold) return reply.code(404).send({});
    const tours = sold.tours.flatMap(tour => [tour, ...(tour.parts ?? [])]);
    return {
      bookingId: Number(id),
      language: sold.language,
      customer: {},
      activityBookings: tours.map(tour => ({ id: Number(tour.id), rateId: Number(tour.rate) || null })),
    };
  });

  const url = await http.listen({ port, host: '127.0.0.1' });
  return {
    url,
    settings: { BOKUN_URL: `${url}/*`, BOKUN_SETTINGS: [application] },
    signed,
    book,
    notice,
    notify,
    late,
    faults,
    refusals,
    /** The customer removes the application: its tokens end. */
    endTokens: () => tokens.clear(),
    close: () => http.close(),
  };
}
