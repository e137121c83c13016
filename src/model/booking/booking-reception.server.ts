import { digestOf } from '#platform/server/accounts/logins.ts';
import { inPartition, lock, transaction } from '#platform/server/binding.ts';
import { route } from '#platform/server/http.ts';
import { job } from '#platform/server/jobs.ts';
import { underLease } from '#platform/server/leases.ts';
import { log } from '#platform/server/log.ts';
import { serverRunning } from '#platform/server/running.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure, failureOf } from '#platform/shared/failures.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { refuseUnless } from '../access.ts';
import { warnOffice } from '../office/balance.server.ts';
import { dayOf, daySeconds, today, writeGameDay } from '../places/game-day.ts';
import { createGroup } from '../places/group-creation.server.ts';
import { lockGroup } from '../places/group-lock.ts';
import { Groups } from '../places/groups.ts';
import { Games } from '../places/locations.ts';
import { storeLater } from '../played/archiving.server.ts';
import {
  type BokunBooking,
  BokunBookings,
  type GameSetting,
  GameSettings,
  type Integration,
  Integrations,
} from './booking.ts';
import { mailCode } from './booking-mail.server.ts';
import { within } from './booking-operations.ts';
import { applicationAt, fetchBooking, noticedBooking, type PlatformBooking } from './booking-platform.server.ts';

/** Bookings of the platform become groups, by the settings that their customer stored. */

// The notice only names the booking. The platform itself is asked what was booked, so a notice that comes again, late or
// for a change does no harm.
route('POST', '/bookings/:domain', async ({ params: { domain = '' }, headers }) => {
  const application = applicationAt(domain);
  refuseUnless(!!application, 404, 'There is no such customer');
  const bookingId = noticedBooking(headers, application);
  refuseUnless(!!bookingId, 403, 'The booking platform sent no such notice');
  await takeIn.schedule(`booking ${domain} ${bookingId}`, new Date(serverNow()), { domain, bookingId });
  return { type: 'text/plain', body: 'Thank you' };
});

const takeIn = job<{ domain: string; bookingId: string }>(
  'booking',
  // The booking may change again while the platform answers: the newest answer has to be the last one to count.
  ({ domain, bookingId }, { attempt }) =>
    underLease(`booking ${domain} ${bookingId}`, () => ask({ domain, bookingId }, attempt)),
  // The last try comes after two days.
  { outside: 'booking platform', attempts: 55 },
);

type Place = Pick<BokunBooking, 'domain' | 'bookingId'>;

async function ask({ domain, bookingId }: Place, attempt: number): Promise<void> {
  const connection = await Integrations.findOne(
    { 'bokun.domain': domain, 'bokun.access_token': { not: null } },
    { sort: { started: -1 } },
  );
  if (!connection) throw new Error(`Nobody has connected ${domain}`);
  const booking = await fetchBooking(connection.bokun, bookingId);
  if (booking?.status === 'CONFIRMED') await receive(connection, booking, attempt);
  if (booking?.status === 'CANCELLED') await withdraw({ domain, bookingId });
}

const lockBooking = ({ domain, bookingId }: Place) => lock(`booking ${domain} ${bookingId}`);

/** Failed attempts before somebody hears of one that is no refusal: it may pass. */
const lastingAttempts = 3;

async function receive({ userId, bokun }: Integration, booking: PlatformBooking, attempt: number): Promise<void> {
  const customer = await Users.findOne(userId);
  if (!customer) return;
  const place = { domain: bokun.domain, bookingId: booking.id };
  await inPartition(customer.group ?? '', async () => {
    try {
      await transaction(() => provide(customer, place, booking));
    } catch (error) {
      const isLasting = error instanceof Failure || attempt >= lastingAttempts;
      if (isLasting) await transaction(() => tellOfFailure(customer, place, booking, failureOf(error).reason));
      throw error;
    }
  });
}

/** Sees to it that the booking has the group that it needs now. */
async function provide(customer: User, place: Place, booking: PlatformBooking): Promise<void> {
  await lockBooking(place);
  const known = await BokunBookings.findOne(place);
  const setting = await GameSettings.findOne({
    ...within(customer),
    experienceId: booking.experience.id,
    experienceRateId: booking.rate.id,
    isDuplicate: { not: true },
  });
  if (known?.groupId && !(setting && (await isOutdated(known, booking, setting))))
    return follow(known, booking, setting);
  if (known?.groupId) await callOff(known.groupId);
  // A booking without a setting gets no group: the customer may sell much else at the platform.
  const groupId = setting && (await makeGroup(customer, setting, booking));
  await BokunBookings.remove(place);
  await BokunBookings.insert({ ...place, ...keptOf(booking), ...(groupId && { groupId }) });
  log('A booking came in', { ...place, groupId });
}

/** What is kept of a booking: its contact data go once the mail is on its way. */
const keptOf = ({ customer, ...booking }: PlatformBooking) => ({
  received: new Date(serverNow()),
  booking,
  ...(customer?.email && { addressee: digestOf(`${booking.id} ${customer.email.toLowerCase()}`) }),
});

/** Tells customer and operator, once, that whoever booked has no game. */
async function tellOfFailure(customer: User, place: Place, booking: PlatformBooking, reason: string): Promise<void> {
  await lockBooking(place);
  const known = await BokunBookings.findOne(place);
  if (known?.isTold) return;
  if (known) {
    await BokunBookings.update(known._id, stored => {
      stored.isTold = true;
    });
  } else await BokunBookings.insert({ ...place, ...keptOf(booking), isTold: true });
  const values = { booking: `${booking.confirmationCode} (${place.domain})`, reason };
  const { MAIL_ADMIN } = serverRunning().server.settings.private;
  await warnOffice(customer._id, 'admin_booking_failed_subject', 'admin_booking_failed_warning', values, MAIL_ADMIN);
}

/** Whether the booking needs another group: its own was closed before anybody played, or plays what is no longer booked. */
async function isOutdated(
  { groupId = '', booking }: BokunBooking,
  now: PlatformBooking,
  setting: GameSetting,
): Promise<boolean> {
  await lockGroup(groupId);
  const group = await Groups.findOne(groupId);
  if (!group || group.activated) return false;
  const { date, rate, experience } = booking as Partial<PlatformBooking>;
  const isOtherRate = rate?.id !== now.rate.id || experience?.id !== now.experience.id;
  const isOtherGame = isOtherRate && setting.gameId !== group.game._id;
  if (!group.archived || !now.date) return isOtherGame;
  return dayOf(new Date(now.date)) >= today() && (isOtherGame || now.date !== date);
}

/** Locks and archives the group of a booking: no team can begin from now on, however long the storage takes. */
async function callOff(groupId: string): Promise<void> {
  const isOpen = await Groups.updateMany(toCome(groupId), group => {
    group.locked = true;
  });
  if (isOpen) await storeLater.soon(groupId);
}

/** The group of a changed booking, unless its first team has begun. */
const toCome = (groupId: string) => ({ _id: groupId, activated: { not: true }, archived: { not: true } }) as const;

/** The group's day or number of players after its booking changed. The office may have changed it, too. */
const followed = (own: number, before: number, now: number) => Math.max(now, own + now - before);

/** Takes a group to its new day and number of players. The guest hears of a new day, also at a new address. */
async function follow(known: BokunBooking, now: PlatformBooking, setting: GameSetting | undefined): Promise<void> {
  const { groupId = '' } = known;
  const { date = null, totalParticipants = now.totalParticipants } = known.booking as Partial<PlatformBooking>;
  const { booking, addressee = known.addressee } = keptOf(now);
  await lockGroup(groupId);
  const before = await Groups.findOne(toCome(groupId));
  if (before && (date !== (now.date ?? null) || totalParticipants !== now.totalParticipants)) {
    await Groups.update(groupId, group => {
      if (now.date) {
        const [earlier, day] = [dayOf(new Date(date ?? known.received)), dayOf(new Date(now.date))];
        group.groupGameDate = Math.max(today(), followed(group.groupGameDate, earlier, day));
      }
      if (group.groupPlayerCount && now.totalParticipants) {
        group.groupPlayerCount = followed(group.groupPlayerCount, totalParticipants, now.totalParticipants);
      }
    });
  }
  await BokunBookings.update(known._id, stored => {
    Object.assign(stored, { booking, addressee });
    delete stored.isTold;
  });
  const group = before && (await Groups.findOne(groupId));
  const isNews = group?.groupGameDate !== before?.groupGameDate || addressee !== known.addressee;
  if (!group || !isNews || group.groupGameDate < today()) return;
  // A rate without a setting changes nothing: the guest still plays by the one before.
  const ofLocation = { gameId: group.game._id, isDuplicate: { not: true } };
  await mailCode(group, now, setting ?? (await GameSettings.findOne(ofLocation)));
}

/** Calls off the group of a cancelled booking: guests who got their money back don't play for it. */
const withdraw = (place: Place): Promise<void> =>
  transaction(async () => {
    await lockBooking(place);
    const { groupId = '' } = (await BokunBookings.findOne(place)) ?? {};
    await lockGroup(groupId);
    const group = await Groups.findOne(groupId);
    if (!group || group.activated) return;
    await callOff(groupId);
    // A guest who books again after all gets another group.
    await BokunBookings.update(place, booking => {
      delete booking.groupId;
    });
    log('A booking was cancelled', { ...place, groupId });
  });

async function makeGroup(customer: User, setting: GameSetting, booking: PlatformBooking): Promise<string> {
  const {
    groupNamePrefix = '',
    groupDayCount = 0,
    groupTeamCount,
    groupGameName: gameName,
    groupGameDescription: gameDescription,
    groupLanguages = [],
    groupSendEmail,
    groupMailTemplate,
    groupGameLinks,
    ...settings
  } = setting.gameSettings ?? {};
  const location = await Games.findOne(setting.gameId);
  refuseUnless(!!location, 404, 'No Location found for given ID');
  const { gameLanguages } = location;
  const languages = gameLanguages.filter(language => groupLanguages.includes(language));
  const calledOff = await Groups.count({ bokunBookingId: booking.id });
  const code = booking.confirmationCode + (calledOff ? `-${calledOff + 1}` : '');
  const bookedDay = Math.max(today(), dayOf(new Date(booking.date ?? serverNow())));
  const groupId = await createGroup(customer, {
    ...settings,
    gameId: setting.gameId,
    gameName,
    gameDescription,
    groupName: groupNamePrefix.slice(0, 50 - code.length) + code,
    groupGameDate: writeGameDay(bookedDay + groupDayCount * daySeconds),
    groupLanguages: languages.length ? languages : gameLanguages,
    ...(groupTeamCount ? { groupTeamCount } : { groupPlayerCount: booking.totalParticipants }),
    bokunBookingId: booking.id,
    source: 'bokun',
  });
  const group = await Groups.findOne(groupId);
  if (group) await mailCode(group, booking, setting);
  return groupId;
}
