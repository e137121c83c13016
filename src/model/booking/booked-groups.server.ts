import { trimString } from '#core/texts.ts';
import { digestOf } from '#platform/server/accounts/logins.ts';
import { userNamed } from '#platform/server/accounts/names.ts';
import { eachAlone } from '#platform/server/each-alone.ts';
import { job } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { inPartition, lock, outsidePartitions, transaction } from '#platform/server/partitions-and-locks.ts';
import { keepUp } from '#platform/server/store/upkeep.ts';
import { isSame } from '#platform/shared/changes.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Draft } from '#platform/shared/documents.ts';
import { Failure } from '#platform/shared/failures.ts';
import { hasRole, type User } from '#platform/shared/users.ts';
import { refuseUnless } from '../access.ts';
import type { Texts } from '../content/texts.ts';
import { GroupStats } from '../office/statistics.ts';
import { Strangers } from '../office/strangers.server.ts';
import { daySeconds, firstOpenDay, today, writeGameDay } from '../places/game-day.ts';
import { createGroup } from '../places/group-creation.server.ts';
import { lockGroup } from '../places/group-lock.ts';
import { giveIcon } from '../places/group-operations.ts';
import type { GroupRequest } from '../places/group-request.ts';
import { type Group, Groups, lacksEmail } from '../places/groups.ts';
import { Games, type Location } from '../places/locations.ts';
import { hasPlayed, Teams } from '../play/teams.ts';
import { storeLater } from '../played/archiving.server.ts';
import type { BookedTour, Guest } from './booked-carts.server.ts';
import { firstDay, hasMoved, isOpen, secondsOf, takeToDay } from './booked-day.ts';
import { type BokunBooking, BokunBookings, eldestFirst, type GameSetting, GameSettings } from './booking.ts';
import { connectedTo, ownerFor, warnOfBooking } from './booking-customers.server.ts';
import { mailCode } from './booking-mail.server.ts';
import { within } from './booking-operations.ts';
import { isSameId } from './platform-values.server.ts';

/** The groups of booked tours: made, changed and called off as the bookings are. */

type Place = Pick<BokunBooking, 'domain' | 'bookingId'>;

const lockBooking = ({ domain, bookingId }: Place) => lock(`booking ${domain} ${bookingId}`);

/** A tour of which the platform has told, with whose connection it was asked, and who booked. */
export interface Told {
  connected: User;
  domain: string;
  cartId: string;
  tour: BookedTour;
  guest: Guest;
}

const placeOf = ({ domain, tour }: Told): Place => ({ domain, bookingId: tour.id });

interface SortedSettings {
  settings: GameSetting[];
  /** Those of customers whom the operator doesn't know: by them anybody could take the guests of others. */
  ofStrangers: GameSetting[];
}

/** The settings for a domain's bookings. Where the operator's staff have connected it, those of all customers may count. */
async function sortedSettings(connected: User, domain: string): Promise<SortedSettings> {
  const found = (await GameSettings.find({ ...within(connected), isDuplicate: { not: true } })).sort(eldestFirst);
  const customers = [...new Set(found.map(({ partition }) => partition))];
  const unknown = hasRole(connected, 'root') ? await strangersAmong(customers, domain) : [];
  const isOfStranger = ({ partition }: GameSetting) => unknown.includes(partition);
  return { settings: found.filter(one => !isOfStranger(one)), ofStrangers: found.filter(isOfStranger) };
}

/** The settings that a domain's bookings go by: where there are several for one rate, the first holds. */
export const settingsOf = async (connected: User, domain: string): Promise<GameSetting[]> =>
  (await sortedSettings(connected, domain)).settings;

/** Customers whom the operator doesn't know, who never connected the domain, and who have had no booked groups so far. */
async function strangersAmong(customers: readonly string[], domain: string): Promise<string[]> {
  const owners = (await connectedTo(domain)).map(({ group }) => group);
  const strangers = (await Strangers.find({ customer: { in: customers } })).map(({ customer }) => customer);
  const unbooked: string[] = [];
  for (const customer of strangers.filter(customer => !owners.includes(customer))) {
    const itsOwn = { _groupId: { has: customer }, bokunBookingId: { not: null } } as const;
    const groups = await outsidePartitions(() => Groups.find(itsOwn, { fields: ['bokunBookingId'], limit: 100 }));
    const made = new Map(groups.map(({ _id, bokunBookingId }) => [bokunBookingId, _id]));
    const bookings = await BokunBookings.find({ bookingId: { in: [...made.keys()].flatMap(id => id ?? []) } });
    if (!bookings.some(({ bookingId, groupId }) => made.get(bookingId) === groupId)) unbooked.push(customer);
  }
  return unbooked;
}

export const isOfProduct =
  ({ experience }: Partial<BookedTour>) =>
  ({ experienceId }: GameSetting): boolean =>
    isSameId(experienceId, experience?.id);

/** The platform may tell it a moment later: the booking was perhaps just being changed. */
export class UnknownRate extends Failure {
  constructor() {
    super(409, 'The booking platform doesn’t tell which rate was booked');
  }
}

/** The setting for a tour. Where nobody knows its rate, the product has to be sold at one alone. */
function settingFor(settings: readonly GameSetting[], tour: Partial<BookedTour>): GameSetting | undefined {
  const ofProduct = settings.filter(isOfProduct(tour));
  const { rate = { id: ofProduct[0]?.experienceRateId ?? '' } } = tour;
  const atRate = ofProduct.filter(({ experienceRateId = '' }) => isSameId(experienceRateId, rate.id));
  if (!tour.rate && atRate.length < ofProduct.length) throw new UnknownRate();
  // A product that is sold in one way alone has no rates to choose from, though a booking may name one.
  return atRate[0] ?? ofProduct.find(({ experienceRateId }) => !experienceRateId);
}

/** What was booked when the group last followed it. Earlier versions stored the start of the tour as it came. */
function storedTour({ booking }: BokunBooking): Partial<BookedTour> {
  const { date, ...tour } = booking as Partial<BookedTour>;
  return { ...tour, ...(date && { date: date.slice(0, 10) }) };
}

const isSameRate = (one: Partial<BookedTour>, other: Partial<BookedTour>) =>
  isSameId(one.experience?.id, other.experience?.id) && isSameId(one.rate?.id ?? '', other.rate?.id ?? '');

/** A digest of the address: the contact data go once the mail is on its way. */
const addresseeOf = ({ cartId, guest: { email } }: Told): string | undefined =>
  email ? digestOf(`${cartId} ${email.toLowerCase()}`) : undefined;

/** Tells the staff why a guest waits for the game of a customer whom they don't know. */
const whyUnknown = ({ partition, experienceName = '' }: GameSetting): string =>
  `The customer ${partition} has registered without you and wants the guests of this tour. If that is right, save the settings for ${experienceName || 'the tour'} on the page "Booking platform" yourself`;

/** Sees to it that a tour has the group that it needs now. */
export async function provide(told: Told): Promise<void> {
  const { connected, domain, cartId } = told;
  const place = placeOf(told);
  const { settings, ofStrangers } = await sortedSettings(connected, domain);
  const stored = await BokunBookings.findOne(place);
  const tour = withKnownRate(told.tour, stored);
  const setting = settingFor(settings, tour);
  const unknown = setting || stored?.groupId ? undefined : settingFor(ofStrangers, tour);
  if (unknown && !isOver(tour, unknown)) throw new Failure(403, whyUnknown(unknown));
  const owner = setting ? await ownerFor(connected, domain, setting) : connected;
  await inPartition(owner.group ?? '', () =>
    transaction(async () => {
      await lockBooking(place);
      const known = await BokunBookings.findOne(place);
      const now = { ...told, tour, owner };
      const wanted = setting && !isOver(tour, setting) ? setting : undefined;
      if (known?.groupId && !(wanted && (await needsAnother(known, tour, wanted)))) {
        return follow(known, now, setting, settings);
      }
      if (known?.groupId) await callOff(known.groupId);
      // A tour without a setting gets no group: the customer may sell much else at the platform.
      const groupId = wanted && (await makeGroup(now, wanted));
      const addressee = addresseeOf(told);
      await BokunBookings.remove(place);
      await BokunBookings.insert({
        ...{ ...place, cartId, received: new Date(serverNow()), booking: tour },
        ...(addressee && { addressee }),
        ...(groupId && { groupId }),
      });
      log('A booking came in', { ...place, groupId });
    }),
  );
}

/**
 * Whether a tour that has no group needs none any more. A notice may have waited for months, and the office has helped the
 * guests of that time; one that is late by a day or two still gives them their game. Who was checked in plays on the day.
 */
function isOver({ date, status }: BookedTour, setting: GameSetting): boolean {
  const days = status === 'arrived' ? 0 : Math.max(2, dayCountOf(setting));
  return !!date && secondsOf(date) + days * daySeconds < firstOpenDay();
}

/** The tour with the rate that was told earlier, where the platform doesn't tell it now. */
export function withKnownRate(tour: BookedTour, known: BokunBooking | undefined): BookedTour {
  const { rate, experience } = known ? storedTour(known) : {};
  return !tour.rate && rate && isSameId(experience?.id, tour.experience.id) ? { ...tour, rate } : tour;
}

/** Tells customer and operator, once, that whoever booked has no game. */
export async function tellOfFailure(told: Told, reason: string): Promise<void> {
  const { connected, domain, cartId, tour } = told;
  const place = placeOf(told);
  const setting = (await settingsOf(connected, domain)).find(isOfProduct(tour));
  const owner = setting ? await ownerFor(connected, domain, setting) : connected;
  await transaction(async () => {
    await lockBooking(place);
    const known = await BokunBookings.findOne(place);
    if (known?.isTold) return;
    if (known) {
      await BokunBookings.update(known._id, booking => {
        booking.isTold = true;
      });
    } else {
      await BokunBookings.insert({ ...place, cartId, received: new Date(serverNow()), booking: tour, isTold: true });
    }
    await warnOfBooking(owner, 'failed', { booking: `${tour.confirmationCode} (${domain})`, reason });
  });
}

/** Whether anybody has played: a team that only looked at the game has not. */
const hasBegun = async ({ _id: groupId, activated }: Group): Promise<boolean> =>
  !!activated &&
  (await Teams.find({ groupId }, { fields: ['created', 'lastUpdated', 'firstSeen'] })).some(team => hasPlayed(team));

/** Whether the tour needs another group: its own was closed before anybody played, or plays what is no longer booked. */
async function needsAnother(known: BokunBooking, now: BookedTour, setting: GameSetting): Promise<boolean> {
  const { groupId = '' } = known;
  await lockGroup(groupId);
  const group = await Groups.findOne(groupId);
  const before = storedTour(known);
  const isMoved = hasMoved(before.date, now.date);
  // The clean-up has removed the group. Played ones leave their statistics.
  if (!group) return isMoved && !(await GroupStats.count({ 'group._id': groupId }));
  if (await hasBegun(group)) return false;
  const isOtherGame = !isSameRate(before, now) && setting.gameId !== group.game._id;
  if (!group.archived) return isOtherGame;
  return isMoved || (isOtherGame && (!now.date || isOpen(now.date)));
}

/** Locks and archives the group of a tour: no team can begin from now on, however long the storage takes. */
async function callOff(groupId: string): Promise<void> {
  const isClosed = await Groups.updateMany({ _id: groupId, archived: { not: true } }, group => {
    group.locked = true;
  });
  if (isClosed) await storeLater.soon(groupId);
}

/** Calls off the group of a cancelled tour: guests who got their money back don't play for it. */
export const withdraw = (place: Place): Promise<void> =>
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

type Owned = Told & { owner: User };

/** Takes a group to its new day, number of players and rate. The guest hears of a new day, also at a new address. */
async function follow(
  known: BokunBooking,
  told: Owned,
  setting: GameSetting | undefined,
  settings: readonly GameSetting[],
): Promise<void> {
  const { tour: now, cartId } = told;
  const { groupId = '' } = known;
  const before = storedTour(known);
  const former = before.rate && settingFor(settings, before);
  const isMoved = hasMoved(before.date, now.date);
  await lockGroup(groupId);
  const group = await Groups.findOne({ _id: groupId, archived: { not: true } });
  if (group) {
    const isNewRate = !!setting && !isSameRate(before, now) && !(await hasBegun(group));
    const wishes = isNewRate ? await newWishes(group, now, former, setting) : {};
    await Groups.update(groupId, draft => {
      const { totalParticipants = now.totalParticipants } = before;
      if (draft.groupPlayerCount) {
        // The office may have changed it, too.
        const moved = draft.groupPlayerCount + now.totalParticipants - totalParticipants;
        if (moved !== draft.groupPlayerCount) draft.groupPlayerCount = Math.max(now.totalParticipants, moved);
      }
      if (now.date && (isMoved || isNewRate)) {
        const dayCount = dayCountOf(former ?? setting);
        const earlier = { day: firstDay(before.date, known.received), dayCount };
        const next = { day: secondsOf(now.date), dayCount: isNewRate ? dayCountOf(setting) : dayCount };
        takeToDay(draft, earlier, next, isMoved);
      }
      grant(draft, wishes);
    });
    if (wishes.groupIconId) await giveIcon(wishes.groupIconId, groupId);
  }
  const addressee = addresseeOf(told) ?? known.addressee;
  // A rate without a setting changes nothing: the guest still plays by the one before.
  const { experience = now.experience, rate = now.rate } = setting ? now : before;
  await BokunBookings.update(known._id, stored => {
    Object.assign(stored, { cartId, booking: { ...now, experience, rate }, addressee });
    delete stored.isTold;
  });
  const changed = group && (await Groups.findOne(groupId));
  const isNews = isMoved || addressee !== known.addressee;
  if (!changed || !isNews || changed.groupGameDate < firstOpenDay()) return;
  await tellGuest(told, changed, setting ?? former ?? settings.find(({ gameId }) => gameId === changed.game._id));
}

const dayCountOf = (setting: GameSetting | undefined): number => setting?.gameSettings?.groupDayCount ?? 0;

/** What a group is like by the settings of its rate. */
type Wishes = Omit<GroupRequest, 'gameId' | 'groupName' | 'groupGameDate'>;

function wishesOf({ gameSettings = {} }: GameSetting, location: Location, tour: BookedTour): Wishes {
  const {
    groupNamePrefix,
    groupDayCount,
    groupTeamCount,
    groupGameName,
    groupGameDescription,
    groupLanguages = [],
    groupSendEmail,
    groupMailTemplate,
    groupGameLinks,
    ...settings
  } = gameSettings;
  const languages = location.gameLanguages.filter(language => groupLanguages.includes(language));
  return {
    ...settings,
    gameName: withOwn(location.gameName, groupGameName),
    gameDescription: withOwn(location.gameDescription, groupGameDescription),
    groupLanguages: languages.length ? languages : location.gameLanguages,
    groupTeamCount: groupTeamCount || undefined,
    groupPlayerCount: groupTeamCount ? undefined : tour.totalParticipants,
  };
}

/** The Location's texts, with those that the setting has in their place. */
const withOwn = (texts: Texts | undefined, own: Texts = {}): Texts => ({
  ...texts,
  ...Object.fromEntries(Object.entries(own).filter(([, text]) => text)),
});

/** That in which a new rate differs from the one before: what the office has changed beside it stays. */
async function newWishes(
  group: Group,
  tour: BookedTour,
  former: GameSetting | undefined,
  setting: GameSetting,
): Promise<Wishes> {
  const location = (await Games.findOne(setting.gameId)) ?? group.game;
  const [before, now] = [former && wishesOf(former, location, tour), wishesOf(setting, location, tour)];
  const fields = Object.keys({ ...before, ...now }) as (keyof Wishes)[];
  return Object.fromEntries(
    fields.filter(field => !before || !isSame(before[field], now[field])).map(field => [field, now[field]]),
  );
}

function grant(group: Draft<Group>, { gameName, gameDescription, ...settings }: Wishes): void {
  if (gameName) group.game.gameName = gameName;
  if (gameDescription) group.game.gameDescription = gameDescription;
  Object.assign(group, settings);
  const needsEmail = 'groupFields' in settings && lacksEmail(group, group.game.genericProperties);
  if (needsEmail) group.groupFields = [...(group.groupFields ?? []), 'email'];
}

/** A name for a group that no other has: a booking that was called off keeps its own. */
async function freeName(prefix: string, code: string): Promise<string> {
  for (let n = 1; ; n++) {
    const ending = n === 1 ? code : `${code}-${n}`;
    const name = (trimString(prefix, 50 - ending.length, true) + ending).trim();
    const isTaken = (await Groups.count({ groupName: name })) > 0 || !!(await outsidePartitions(() => userNamed(name)));
    if (!isTaken) return name;
  }
}

async function makeGroup(told: Owned, setting: GameSetting): Promise<string> {
  const { tour, owner } = told;
  const { groupNamePrefix = '' } = setting.gameSettings ?? {};
  const location = await Games.findOne(setting.gameId);
  refuseUnless(!!location, 404, 'No Location found for given ID');
  const bookedDay = Math.max(today(), tour.date ? secondsOf(tour.date) : 0);
  const groupId = await createGroup(owner, {
    ...wishesOf(setting, location, tour),
    gameId: setting.gameId,
    groupName: await freeName(groupNamePrefix, tour.confirmationCode),
    groupGameDate: writeGameDay(bookedDay + dayCountOf(setting) * daySeconds),
    bokunBookingId: tour.id,
    source: 'bokun',
  });
  await Groups.update(groupId, made => {
    made.bookedDay = bookedDay;
  });
  const group = await Groups.findOne(groupId);
  if (group) await tellGuest(told, group, setting);
  return groupId;
}

/** Sends the code to whoever booked. Where the platform has kept the address to itself, the office hears of it. */
async function tellGuest({ owner, guest, tour, domain }: Owned, group: Group, setting: GameSetting | undefined) {
  if (!guest.isUntold) return mailCode(group, guest, setting);
  if (!setting?.gameSettings?.groupSendEmail) return;
  const booking = `${tour.confirmationCode} (${domain})`;
  await warnOfBooking(owner, 'unmailed', { booking, code: group.groupAccessCode });
}

/**
 * Gives coming groups the day on which guests are awaited, the booked one or what the office has chosen: servers of an older
 * version leave it out, and leave it behind when a booking moves.
 */
keepUp('days of booked groups', () => awaitGuests.schedule('await guests', new Date(serverNow()), null));

const awaitGuests = job<null>(
  'await guests',
  () => {
    const coming = { bokunBookingId: { not: null }, groupGameDate: { gte: firstOpenDay() } } as const;
    const groups = oneByOne(Groups, coming, { fields: ['bokunBookingId', 'game._id'], limit: 100 });
    return eachAlone(groups, async ({ _id: groupId, bokunBookingId, game }) => {
      const known = await BokunBookings.findOne({ bookingId: bokunBookingId, groupId });
      const day = known ? firstDay(storedTour(known).date, known.received) : 0;
      const settings = await GameSettings.find({ gameId: game._id });
      await Groups.update(groupId, group => {
        // Guests who are awaited on the last day itself have it from the office.
        const isChosen = group.bookedDay === group.groupGameDate;
        const isAsBooked = settings.some(setting => group.groupGameDate === day + dayCountOf(setting) * daySeconds);
        // Those who have begun may have come later than they had booked.
        if (isAsBooked && !isChosen) group.bookedDay = Math.max(day, (group.activated && group.bookedDay) || 0);
        group.bookedDay ??= group.groupGameDate;
      });
    });
  },
  { outside: 'database' },
);
