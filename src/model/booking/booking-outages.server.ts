import { lock, transaction } from '#platform/server/partitions-and-locks.ts';
import { removeAtNight } from '#platform/server/remove-at-night.ts';
import { dayMs, serverNow } from '#platform/shared/clock.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { customerAt, warnOfBooking } from './booking-customers.server.ts';
import { TokenRefused, TooManyQuestions } from './booking-platform.server.ts';

/** Bookings that can't be read: customer and operator hear of it once, until one has been read again. */

interface Outage extends Document {
  domain: string;
  /** The booking; empty for all of the domain. */
  cartId: string;
  /** When the first answer failed, in milliseconds since the epoch. */
  since: number;
  /** How often the platform has refused the token. */
  refusals: number;
  isTold?: boolean;
}

export const Outages = collection<Outage>('booking outages', { unique: ['domain,cartId'], indexes: ['since'] });
// A notice is given up after a year.
removeAtNight(Outages, () => ({ since: { lt: serverNow() - 370 * dayMs } }));

/** Nobody is connected to the domain. */
export class NotConnected extends Error {}

const lastingMs = 60 * 60 * 1000;
const lastingRefusals = 3;

export interface Place {
  domain: string;
  cartId: string;
}

/** Notes that a booking could not be read. Customer and operator hear of what doesn't pass by itself. */
export const noteFailure = ({ domain, cartId }: Place, error: unknown): Promise<void> =>
  transaction(async () => {
    await lock(`booking outage ${domain}`);
    const whole = await count({ domain, cartId: '' }, error);
    if (whole.isTold) return;
    const customer = await customerAt(domain);
    const isCutOff = whole.refusals >= lastingRefusals || (error instanceof NotConnected && !!customer);
    if (isCutOff || isLasting(whole)) {
      await noteTold(whole);
      // They wait with all others: each has its own hour once the platform answers again.
      await Outages.remove({ domain, cartId: { not: '' }, isTold: { not: true } });
      return warnOfBooking(customer, 'outage', { domain });
    }
    // Many are asked for at once after a long time without answers, and some have to come later.
    if (error instanceof TooManyQuestions) return;
    const single = await count({ domain, cartId }, error);
    if (isLasting(single) && !single.isTold) {
      await noteTold(single);
      const reason = 'The booking platform doesn’t tell what was booked';
      await warnOfBooking(customer, 'failed', { booking: `${cartId} (${domain})`, reason });
    }
  });

const isLasting = ({ since }: Outage) => serverNow() - since >= lastingMs;

const noteTold = ({ _id }: Outage) =>
  Outages.update(_id, outage => {
    outage.isTold = true;
  });

async function count({ domain, cartId }: Place, error: unknown): Promise<Outage> {
  const refusals = error instanceof TokenRefused ? 1 : 0;
  const known = await Outages.findOne({ domain, cartId });
  if (!known) {
    const outage = { domain, cartId, since: serverNow(), refusals };
    return { ...outage, _id: await Outages.insert(outage) };
  }
  await Outages.update(known._id, outage => {
    outage.refusals += refusals;
  });
  return { ...known, refusals: known.refusals + refusals };
}

/**
 * Notes that the platform has answered; of this booking perhaps only that it doesn't know it. Gives whether that ends an
 * outage of which somebody has heard.
 */
export async function noteAnswer({ domain, cartId }: Place, isKnown: boolean): Promise<boolean> {
  const isEnd = (await Outages.count({ domain, cartId: '', isTold: true })) > 0;
  await Outages.remove({ domain, cartId: { in: isKnown ? ['', cartId] : [''] } });
  return isEnd;
}
