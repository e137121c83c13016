import { z } from 'zod';
import { logFault } from '#platform/server/log.ts';
import type { BokunConnection } from './booking.ts';
import { askPlatform, platformId, readOlder, TokenRefused, TooManyQuestions } from './booking-platform.server.ts';
import { numberIn, plainStatus, startDay } from './platform-values.server.ts';

/** What was booked, as the platform tells it: a booking is a cart, which may hold several tours. */

/** One tour of a cart. */
export interface BookedTour {
  /** The number of the cart and that of the tour, by which the tour is known here. */
  id: string;
  /** The tour's own code, which the guest has, too. */
  confirmationCode: string;
  /** In the form of `plainStatus`. */
  status: string;
  /** The booked day at the tour's place, "YYYY-MM-DD"; none for a pass. */
  date?: string;
  experience: { id: string };
  /** Nothing where the platform doesn't tell it. */
  rate?: { id: string };
  totalParticipants: number;
}

export interface Guest {
  email?: string;
  language?: string;
  /** The platform failed to tell the address, and may know one. */
  isUntold?: boolean;
}

export interface Cart {
  /** Each with the tours of which it is made up, where it is a combined one. */
  tours: (BookedTour & { parts: BookedTour[] })[];
  /** The platform has told all tours: others that were booked once have left the cart. */
  isWhole: boolean;
  guest: Guest;
}

/** What the platform knows today: a field that it doesn't know would have it refuse the whole question. */
const tourFields = `id reference bookingStatus zonedStartDateAndTime startDateAndTime totalPassengerCount
  experience { id timeZone }`;
const cartQuery = `query ($id: ID!) { booking(id: $id) { confirmationCode status customer { emailAddress }
  experienceBookings { ${tourFields} childComboBookings { ${tourFields} } } } }`;

const toldTour = z.object({
  id: platformId,
  reference: z.string().nullish(),
  bookingStatus: z.string(),
  zonedStartDateAndTime: z.string().nullish(),
  startDateAndTime: z.union([z.string(), z.number()]).nullish(),
  totalPassengerCount: z.number().nullish(),
  experience: z.object({ id: platformId, timeZone: z.string().nullish() }),
});
const toldCart = z.object({
  confirmationCode: z.string().nullish(),
  status: z.string(),
  customer: z.object({ emailAddress: z.string().nullish() }).nullish(),
  experienceBookings: z.array(toldTour.extend({ childComboBookings: z.array(toldTour).nullish() })).nullish(),
});

const isAboutGuest = (error: unknown): boolean =>
  !!z
    .object({ path: z.array(z.unknown()) })
    .safeParse(error)
    .data?.path.includes('customer');

const bookingIn = (data: unknown) => z.object({ booking: z.unknown() }).safeParse(data).data?.booking ?? undefined;

/**
 * Asks for what was booked; nothing when the platform knows no such booking. What it fails to tell makes the question
 * fail. Where only matters about the guest are missing, the last tries do without them: those aren't `patient` any more.
 */
export async function fetchCart(
  connection: BokunConnection,
  id: string,
  { isPatient }: { isPatient: boolean },
): Promise<Cart | undefined> {
  const { data, errors } = await askPlatform(connection, cartQuery, { id });
  const booking = bookingIn(data);
  if (errors.length && (isPatient || !booking)) {
    throw new Error(`The booking platform fails to tell a booking: ${JSON.stringify(errors).slice(0, 500)}`);
  }
  if (!booking) return undefined;
  const { confirmationCode, status, customer, experienceBookings } = toldCart.parse(booking);
  const isUntold = errors.length > 0 && !customer?.emailAddress;
  const { rates, language, email } = await fetchRest(connection, id, { isPatient, isUntold });

  const read = (told: z.output<typeof toldTour>): BookedTour => {
    const number = numberIn(told.id);
    const { zonedStartDateAndTime: zoned, startDateAndTime: plain, experience } = told;
    const date = startDay({ zoned, plain, timeZone: experience.timeZone });
    if (!date && errors.length) throw new Error('The booking platform fails to tell the day of a tour');
    const rate = rates.get(number);
    const isCancelled = plainStatus(status) === 'cancelled';
    return {
      id: `${numberIn(id)}-${number}`,
      confirmationCode: told.reference || `${confirmationCode || numberIn(id)}-${number}`,
      status: isCancelled ? 'cancelled' : plainStatus(told.bookingStatus),
      ...(date && { date }),
      experience: { id: experience.id },
      ...(rate && { rate: { id: rate } }),
      // What is sold as a whole may name nobody.
      totalParticipants: Math.max(1, told.totalPassengerCount ?? 1),
    };
  };
  if (!experienceBookings && errors.length) throw new Error('The booking platform fails to tell what was booked');
  return {
    tours: (experienceBookings ?? []).map(({ childComboBookings, ...told }) => ({
      ...read(told),
      parts: (childComboBookings ?? []).map(read),
    })),
    isWhole: !!experienceBookings && errors.every(isAboutGuest),
    guest: {
      email: customer?.emailAddress ?? email,
      language,
      isUntold: isUntold && !email,
    },
  };
}

interface Rest {
  /** The ids of rates, by the number of the tour. */
  rates: Map<string, string>;
  language?: string;
  email?: string;
}

const rated = z.object({ id: platformId, rate: z.object({ id: platformId }).nullish() });
const ratedCart = z.object({
  experienceBookings: z.array(rated.extend({ childComboBookings: z.array(rated).nullish() })),
});
const spokenCart = z.object({ language: z.string() });
const olderCart = z.object({
  language: z.string().nullish(),
  customer: z.object({ email: z.string().nullish() }).nullish(),
  activityBookings: z.array(z.object({ id: platformId, rateId: platformId.nullish() })).nullish(),
});

/**
 * The rates and the guest's language: no published list of the platform's fields has them. So each is asked for by itself,
 * and where the platform refuses that, its older interface tells them.
 */
async function fetchRest(
  connection: BokunConnection,
  id: string,
  { isPatient, isUntold }: { isPatient: boolean; isUntold: boolean },
): Promise<Rest> {
  const attempt = async <T>(ask: () => Promise<T>): Promise<T | undefined> => {
    try {
      return await ask();
    } catch (error) {
      const isLater = error instanceof TooManyQuestions || (isPatient && !(error instanceof TokenRefused));
      if (isLater) throw error;
      logFault('The booking platform fails to tell part of a booking', error);
      return undefined;
    }
  };
  const guess = (fields: string) =>
    attempt(async () => {
      const { data, errors } = await askPlatform(connection, `query ($id: ID!) { booking(id: $id) { ${fields} } }`, {
        id,
      });
      const booking = bookingIn(data);
      if (booking && errors.length) throw new Error(`The booking platform fails to tell ${fields}`);
      return booking;
    });
  const rates = ratedCart.safeParse(
    await guess('experienceBookings { id rate { id } childComboBookings { id rate { id } } }'),
  );
  const spoken = spokenCart.safeParse(await guess('language'));
  const tours = rates.data?.experienceBookings.flatMap(tour => [tour, ...(tour.childComboBookings ?? [])]) ?? [];
  const known = new Map(tours.flatMap(({ id, rate }) => (rate ? [[numberIn(id), rate.id]] : [])));
  if (rates.success && spoken.success && !isUntold) return { rates: known, language: spoken.data.language };

  const older = olderCart.safeParse(
    await attempt(() => readOlder(connection, `/booking.json/booking/${encodeURIComponent(numberIn(id))}`)),
  ).data;
  const numbered = (older?.activityBookings ?? []).flatMap(({ id, rateId }) =>
    rateId ? [[numberIn(id), rateId]] : [],
  );
  return {
    rates: new Map([...numbered, ...known] as [string, string][]),
    language: spoken.data?.language ?? older?.language ?? undefined,
    email: older?.customer?.email ?? undefined,
  };
}
