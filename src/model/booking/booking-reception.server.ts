import { route } from '#platform/server/http.ts';
import { job } from '#platform/server/jobs.ts';
import { underLease } from '#platform/server/leases.ts';
import { log } from '#platform/server/log.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure, failureOf } from '#platform/shared/failures.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { refuseUnless } from '../access.ts';
import { type BookedTour, type Cart, fetchCart } from './booked-carts.server.ts';
import {
  isOfProduct,
  provide,
  settingsOf,
  type Told,
  tellOfFailure,
  UnknownRate,
  withdraw,
  withKnownRate,
} from './booked-groups.server.ts';
import { type BokunBooking, BokunBookings, type Integration } from './booking.ts';
import { connectionOf } from './booking-customers.server.ts';
import { NotConnected, noteAnswer, noteFailure, type Place } from './booking-outages.server.ts';
import { applicationAt, noticeOf, TokenRefused } from './booking-platform.server.ts';
import { numberIn } from './platform-values.server.ts';

/** Bookings of the platform become groups, by the settings that their customer stored. */

// The notice only names the booking. The platform itself is asked what was booked, so a notice that comes again, late or
// for a change does no harm. It is answered at once: where answers are slow or refused, the platform soon sends no more.
route(
  'POST',
  '/bookings/:domain',
  async ({ params: { domain = '' }, headers }) => {
    const application = applicationAt(domain);
    refuseUnless(!!application, 404, 'There is no such customer');
    const notice = noticeOf(headers, application);
    refuseUnless(!!notice, 403, 'The booking platform sent no such notice');
    // Others tell of products, or that the application was removed: if the token has ended, its refusal tells.
    const { bookingId } = notice;
    if (bookingId) {
      await takeIn.schedule(jobName(domain, numberIn(bookingId)), new Date(serverNow()), { domain, bookingId });
    }
    return { type: 'text/plain', body: 'Thank you' };
  },
  // Whatever the body is, it isn't read.
  { keepsBody: true },
);

const jobName = (domain: string, cartId: string) => `booking ${domain} ${cartId}`;

/** Tries in the first two days. */
const frequentTries = 55;

const takeIn = job<{ domain: string; bookingId: string }>(
  'booking',
  // The booking may change again while the platform answers: the newest answer has to be the last one to count.
  ({ domain, bookingId }, { attempt }) =>
    underLease(jobName(domain, numberIn(bookingId)), () => ask({ domain, bookingId }, attempt)),
  // The last try comes after a year.
  { outside: 'booking platform', attempts: frequentTries + 363, dailyAfter: frequentTries },
);

/** Asks at once for all bookings of a domain that could not be read. */
export const askAgain = (domain: string): Promise<void> => takeIn.hasten(jobName(domain, ''));

/** Tries before it counts that the platform knows no such booking, or no rate: its notices may come before its data. */
const triesForUnknown = 16;

/** Tries that wait for all that the platform may still tell. */
const patientTries = 2;

/** Tries before somebody hears of a fault that may pass: some four minutes. */
const quietTries = 7;

async function ask({ domain, bookingId }: { domain: string; bookingId: string }, attempt: number): Promise<void> {
  const place = { domain, cartId: numberIn(bookingId) };
  const found = await readCart(place, bookingId, attempt);
  if (found) await takeCart(found.connection, place, found.cart, attempt);
}

/** Reads what was booked; nothing once it is clear that there is no such booking. */
async function readCart(
  place: Place,
  bookingId: string,
  attempt: number,
): Promise<{ connection: Integration; cart: Cart } | undefined> {
  const connection = await connectionOf(place.domain);
  try {
    if (!connection) throw new NotConnected(`Nobody has connected ${place.domain}`);
    const cart = await fetchCart(connection.bokun, bookingId, { isPatient: attempt <= patientTries });
    const isClear = !!cart || attempt >= triesForUnknown;
    // After a long time all others wait for their next day.
    if (await noteAnswer(place, isClear)) await askAgain(place.domain);
    if (!isClear) throw new Error('The booking platform doesn’t know the booking');
    if (!cart) log('A notice was about no booking', { ...place });
    return cart && { connection, cart };
  } catch (error) {
    // Somebody has connected anew while the platform refused the token before.
    const newest = error instanceof TokenRefused ? await connectionOf(place.domain) : undefined;
    if (newest && newest.bokun.access_token !== connection?.bokun.access_token)
      return readCart(place, bookingId, attempt);
    await noteFailure(place, error);
    throw error;
  }
}

/** Sees to it that each tour of a booking has the group that it needs now, and those alone. */
async function takeCart({ userId }: Integration, place: Place, cart: Cart, attempt: number): Promise<void> {
  const connected = await Users.findOne(userId);
  // The account may have gone while the platform answered: its heir has the connection at the next try.
  if (!connected) throw new Error(`Nobody has connected ${place.domain} any more`);
  const [first] = cart.tours;
  if (first) await adoptOlderRecord(place, first);

  const failures: unknown[] = [];
  const alone = async (work: () => Promise<void>) => {
    await work().catch(error => failures.push(error));
  };
  const known = await BokunBookings.find({ cartId: place.cartId, domain: place.domain });
  const sold = await soldTours(connected, place.domain, cart, known);
  for (const tour of sold) {
    await alone(() => takeTour({ ...place, connected, tour, guest: cart.guest }, attempt));
  }
  if (cart.isWhole) {
    const inCart = new Set(cart.tours.flatMap(({ id, parts }) => [id, ...parts.map(part => part.id)]));
    for (const { domain, bookingId } of known) {
      if (!inCart.has(bookingId)) await alone(() => withdraw({ domain, bookingId }));
    }
  }
  if (failures.length) throw failures[0];
  const earlier = new Map(known.map(one => [one.bookingId, one]));
  // Their groups go by the rates that were told before, and may need another game once the new ones are told.
  const lacksRate = (tour: BookedTour) => withKnownRate(tour, earlier.get(tour.id)) !== tour;
  if (attempt < triesForUnknown && sold.some(lacksRate)) {
    throw new Error('The booking platform fails to tell a rate');
  }
}

/** A booking was stored as one tour once: that record goes on as its first. */
const adoptOlderRecord = ({ domain, cartId }: Place, { id }: BookedTour) =>
  BokunBookings.update({ domain, bookingId: cartId }, booking => {
    Object.assign(booking, { bookingId: id, cartId });
  });

/**
 * A combined tour is played as a whole where the customer has settings for it, else by its parts. What has begun as one of
 * the two stays so.
 */
async function soldTours(
  connected: User,
  domain: string,
  { tours }: Cart,
  known: readonly BokunBooking[],
): Promise<BookedTour[]> {
  const settings = tours.some(({ parts }) => parts.length) ? await settingsOf(connected, domain) : [];
  const hasGroup = ({ id }: BookedTour) => known.some(({ bookingId, groupId }) => bookingId === id && !!groupId);
  return tours.flatMap(({ parts, ...tour }) => {
    const isWhole = hasGroup(tour) || (!parts.some(hasGroup) && settings.some(isOfProduct(tour)));
    return parts.length && !isWhole ? parts : [tour];
  });
}

/** Tours that aren't sold yet, or no more, and those to which nobody came. */
const changingNothing = ['cart', 'requested', 'reserved', 'timeout', 'aborted', 'error', 'noshow', 'rejected'];

async function takeTour(told: Told, attempt: number): Promise<void> {
  const { domain, tour } = told;
  const { status } = tour;
  if (status === 'cancelled') return withdraw({ domain, bookingId: tour.id });
  if (changingNothing.includes(status)) return;
  if (status !== 'confirmed' && status !== 'arrived') throw new Error(`A booking has the new status ${status}`);
  try {
    await provide(told);
  } catch (error) {
    const isRefused = error instanceof Failure && !(error instanceof UnknownRate);
    // What is no refusal may pass.
    if (isRefused || attempt > quietTries) await tellOfFailure(told, failureOf(error).reason);
    throw error;
  }
}
