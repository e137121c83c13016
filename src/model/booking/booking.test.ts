import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { createNodeClient } from '#platform/client/client-node.ts';
import { type HashedPassword, hashPassword, setPassword } from '#platform/server/accounts/passwords.ts';
import { cancelJob } from '#platform/server/jobs.ts';
import { keptMails } from '#platform/server/mail.ts';
import type { Server } from '#platform/server/server.ts';
import { setRight } from '#platform/server/store/upkeep.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import { randomId } from '#platform/shared/ids.ts';
import { Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import { fetchAllPostmarkTemplates, getPostmarkSettings } from '../mails/mail-service.ts';
import { startMailService } from '../mails/mail-stand-in.server.ts';
import { removeUserAccount } from '../office/account-operations.ts';
import { noteStranger } from '../office/strangers.server.ts';
import { daySeconds, today, writeGameDay } from '../places/game-day.ts';
import { trackUser } from '../play/map-operations.ts';
import { createTeam } from '../play/team-operations.ts';
import { handleEventTriggered } from '../play/trigger-entry.ts';
import { archiveGroup } from '../played/archiving.server.ts';
import { BokunBookings, GameSettings, Games, Groups, Integrations } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import {
  addGameSetting,
  confirmBokunOauth,
  duplicateGameSetting,
  fetchBokunExperiences,
  findGameSettings,
  getBokunUrl,
  updateGameSetting,
} from './booking-operations.ts';
import { noteAnswer, noteFailure, Outages } from './booking-outages.server.ts';
import { askAgain } from './booking-reception.server.ts';
import { opaqueId, startBookingPlatform, type Wish } from './booking-stand-in.server.ts';

const application = { DOMAIN: 'acme-tours', APP_API_KEY: 'key', APP_API_SECRET: 'secret', APP_SCOPE: 'a,b' };
const [cityTour, team, family] = [opaqueId('Experience', 11), opaqueId('Rate', 21), opaqueId('Rate', 22)];
let server: Server;
let platform: Awaited<ReturnType<typeof startBookingPlatform>>;
let mailService: Awaited<ReturnType<typeof startMailService>>;
let password: HashedPassword;

beforeAll(async () => {
  platform = await startBookingPlatform(application, () => server.url);
  mailService = await startMailService();
  password = await hashPassword('Secret1');
});
afterAll(() => Promise.all([platform.close(), mailService.close()]));

// Each test begins with a customer who has connected the booking account, and has neither settings nor bookings.
beforeEach(async () => {
  const outside = { ...platform.settings, ...mailService.settings, ALLOW_PRIVATE_ADDRESSES: true };
  server = await testServer({
    settings: { public: { invoicing: 'credits' }, private: { ...outside, MAIL_ADMIN: 'operator@games.example' } },
  });
  await makeWorld(server);
  for (const userId of ['adminA', 'root']) await server.run(() => setPassword(userId, password));
  await connect('adminA');
});
afterEach(() => server.close());

type Query = Record<string, string>;
const record = (query: URLSearchParams): Query => Object.fromEntries(query);

async function signIn(bokunData: Query, username = 'adminA'): Promise<void> {
  const client = createNodeClient({ url: server.url });
  try {
    await client.login('bokunLogin', { username, password: 'Secret1', bokunData });
  } finally {
    client.close();
  }
}

/** Goes to the platform as the customer's browser does, and gives what the platform sends back. */
async function agree(userId = 'adminA'): Promise<Query> {
  const answer = await fetch(await callAs(server, userId, getBokunUrl, 'https://games.example/oauth/'), {
    redirect: 'manual',
  });
  return record(new URL(answer.headers.get('location') ?? '').searchParams);
}

const connection = () => server.run(() => Integrations.findOne({ userId: 'adminA' }));

/** Connects an account with the platform, from the sign-in there to the customer's consent. */
async function connect(userId: string): Promise<void> {
  await signIn(record(platform.signed({ user: '1' })), userId);
  await callAs(server, userId, confirmBokunOauth, await agree(userId));
}

test('a customer connects the booking account, and its token stays on the server', async () => {
  await server.run(() => Integrations.remove({}));
  await expect(signIn({ ...record(platform.signed({ user: '1' })), domain: 'other' })).rejects.toThrow();
  await expect(signIn({ ...record(platform.signed({ user: '1' })), user: '2' })).rejects.toThrow();
  await expect(callAs(server, 'adminA', getBokunUrl, 'https://games.example/oauth/')).rejects.toMatchObject({
    code: "You can't perform this action right now!",
  });

  await signIn(record(platform.signed({ user: '1' })));
  const { code = '' } = (await connection()) ?? {};
  expect(await callAs(server, 'adminA', getBokunUrl, 'https://games.example/oauth/')).toMatch(
    `/appstore/oauth/authorize?client_id=key&scope=a,b&redirect_uri=https%3A%2F%2Fgames.example%2Foauth%2Fbokun&state=${code}`,
  );

  const notFound = { code: expect.stringMatching(/^This connection request/) };
  const agreed = await agree();
  await expect(callAs(server, null, confirmBokunOauth, { ...agreed, timestamp: '1' })).rejects.toMatchObject(notFound);
  // The platform refuses this code, with an answer of its own.
  const refused = record(platform.signed({ state: code, code: 'wrong' }));
  await expect(callAs(server, null, confirmBokunOauth, refused)).rejects.toMatchObject(notFound);
  expect(await connection()).toMatchObject({ isPending: true, bokun: { domain: 'acme-tours' } });

  await callAs(server, 'adminA', confirmBokunOauth, agreed);
  expect(await connection()).toMatchObject({ isPending: false, bokun: { access_token: expect.any(String) } });
  const seen = { _id: expect.any(String), userId: 'adminA', supplier: 'BOKUN', isPending: false };
  for (const reader of ['adminA', 'root']) {
    expect(await readAs(server, reader, 'Integrations')).toEqual({
      Integrations: [{ ...seen, bokun: { domain: 'acme-tours' } }],
    });
  }
  expect(await readAs(server, 'colleagueA', 'Integrations')).toEqual({ Integrations: [] });

  const { data } = await callAs(server, 'adminA', fetchBokunExperiences, 'acme-tours');
  expect(data.data.experiences.edges).toEqual([
    { node: { id: cityTour, name: 'City tour', rates: [{ id: team, name: 'Team' }] } },
    { node: { id: opaqueId('Experience', 12), name: 'Museum', rates: [] } },
  ]);
  platform.faults.push('no rates');
  expect(await callAs(server, 'adminA', fetchBokunExperiences, 'acme-tours')).toEqual({
    data: { data: { experiences: { edges: [] } } },
  });
});

const tour = { gameId: 'locationA', gameTypeId: 'typeA', experienceId: cityTour, experienceRateId: team };
const elsewhere = { ...tour, gameId: 'locationB' };

test('a setting belongs to the customer of its Location', async () => {
  const foreign = await callAs(server, 'root', addGameSetting, elsewhere);
  await expect(callAs(server, 'adminA', addGameSetting, elsewhere)).rejects.toMatchObject({ code: 404 });
  const own = await callAs(server, 'root', addGameSetting, tour);
  const ids = (settings: readonly { _id: string }[] = []) => settings.map(({ _id }) => _id);
  expect(ids((await readAs(server, 'adminA', 'GameSettings')).GameSettings)).toEqual([own]);
  expect(ids(await callAs(server, 'adminB', findGameSettings))).toEqual([foreign]);
  expect((await readAs(server, 'root', 'GameSettings')).GameSettings).toHaveLength(2);
  expect(await callAs(server, 'adminA', updateGameSetting, { ...tour, experienceId: '13' }, foreign)).toBe(0);

  const copy = await callAs(server, 'adminA', duplicateGameSetting, own);
  const twice = { reason: expect.stringContaining('Unable to save this setting multiple times') };
  await expect(callAs(server, 'adminA', updateGameSetting, tour, copy)).rejects.toMatchObject(twice);
  const other = { ...tour, experienceRateId: '22', gameSettings: { groupSendEmail: true } };
  expect(await callAs(server, 'adminA', updateGameSetting, other, copy)).toBe(1);
  expect(await server.run(() => GameSettings.findOne(copy))).toMatchObject({ partition: 'acme', isDuplicate: false });

  // The form shows 30 days where there is no number. A colleague has taken the prefix away since it was opened.
  const before = { ...other, gameSettings: { groupSendEmail: true, groupNamePrefix: 'Web ', groupDayCount: 30 } };
  const typed = { ...before, gameSettings: { ...before.gameSettings, groupTeamCount: 3 } };
  await callAs(server, 'adminA', updateGameSetting, { ...typed, before }, copy);
  const { gameSettings } = (await server.run(() => GameSettings.findOne(copy))) ?? {};
  expect(gameSettings).toEqual({ groupSendEmail: true, groupDayCount: 30, groupTeamCount: 3 });
});

/** Waits until all that followed from notices is done. */
const quiet = () =>
  eventually(async () => {
    const kinds = ['booking', 'store group', 'mail', 'await guests'];
    expect(await server.driver.query('SELECT name FROM jobs WHERE kind = ANY($1)', [kinds])).toEqual([]);
  });

/** Books, or changes a booking, and gives its number when all that follows is done. */
async function book(wish: Wish = {}): Promise<string> {
  const id = platform.book(wish);
  expect(await platform.notify(platform.notice('bookings/update', id))).toBe(200);
  await quiet();
  return id;
}

/** What is known of a booking's tours, in their order. */
const toursOf = (cartId: string) => server.run(() => BokunBookings.find({ cartId }, { sort: { bookingId: 1 } }));

/** The group of a booking's tour; nothing where it has none. */
async function groupOf(cartId: string, place = 0) {
  const { groupId = '' } = (await toursOf(cartId))[place] ?? {};
  return server.run(() => Groups.findOne(groupId));
}

/** The settings for the city tour's only rate, in place of all others. */
async function sell(gameSettings: object, more: object = {}): Promise<void> {
  await server.run(() => GameSettings.remove({}));
  await callAs(server, 'adminA', addGameSetting, { ...tour, ...more, gameSettings });
}

const changeGroup = (id: string | undefined, changes: object) =>
  server.run(() => Groups.update(id ?? '', group => void Object.assign(group, changes)));

const mailsTo = async (address: string) => (await keptMails(server)).filter(({ to }) => to.includes(address));

test('a booking received twice makes one group for each tour, by the stored settings', async () => {
  await sell({ groupNamePrefix: 'Web ', groupDayCount: 2, groupLanguages: ['en', 'fr'], groupFields: ['phone'] });
  const parts = [{ id: '99', experience: '11', rate: '21', date: day(1), people: 2, status: 'Confirmed' }];
  const tours = [{}, { date: day(3), people: 6 }, { experience: '12' }, { experience: '13', parts }];
  const id = await book({ tours });
  await book({ id, tours });
  const made = {
    _groupId: ['acme', 'TrovelRoot'],
    groupLanguages: ['en'],
    groupFields: ['phone'],
    createdBy: 'bokun',
  };
  const groups = await server.run(() => Groups.find({ createdBy: 'bokun' }, { sort: { groupName: 1 } }));
  expect(groups).toMatchObject([
    { ...made, groupName: `Web TOUR-${id}01`, groupGameDate: today() + 2 * daySeconds, groupPlayerCount: 4 },
    { ...made, groupName: `Web TOUR-${id}02`, groupGameDate: today() + 5 * daySeconds, groupPlayerCount: 6 },
    { ...made, groupName: 'Web TOUR-99', groupGameDate: today() + 3 * daySeconds, groupPlayerCount: 2 },
  ]);
  // A tour leaves the cart, and its group goes.
  await book({ id, tours: tours.slice(0, 1) });
  const open = await server.run(() => Groups.find({ createdBy: 'bokun', archived: { not: true } }));
  expect(open.map(({ groupName }) => groupName)).toEqual([`Web TOUR-${id}01`]);
});

test('who registers the number of a coming booking as user name takes nobody’s game away', async () => {
  await sell({});
  const id = platform.book();
  await server.run(() => Users.insert({ username: `tour-${id}01` }));
  await platform.notify(platform.notice('bookings/update', id));
  await quiet();
  expect(await groupOf(id)).toMatchObject({ groupName: `TOUR-${id}01-2` });
});

const day = (days: number) => new Date((today() + days * daySeconds) * 1000).toISOString().slice(0, 10);

test('a game follows its booking to another day, and is called off with it, until its first team has begun', async () => {
  const stateOf = async (id: string) => {
    const group = await groupOf(id);
    const days = ((group?.groupGameDate ?? 0) - today()) / daySeconds;
    return [days, group?.groupPlayerCount, !!group?.archived];
  };
  await sell({ groupDayCount: 2 });
  const id = await book({ date: day(1) });
  expect(await stateOf(id)).toEqual([3, 4, false]);
  // The booking changes again before the platform has answered to the first change.
  platform.late.push(300);
  await platform.notify(platform.notice('bookings/update', platform.book({ id, date: day(4) })));
  await eventually(() => expect(platform.late).toEqual([]));
  await book({ id, date: day(9), people: 6 });
  await sleep(350);
  expect(await stateOf(id)).toEqual([11, 6, false]);
  // The game leader awaits the guests on the booked day.
  expect(await groupOf(id)).toMatchObject({ bookedDay: today() + 9 * daySeconds });
  // The office has heard of an earlier day, and of two more who pay at the door.
  const first = (await groupOf(id))?._id;
  await changeGroup(first, { groupGameDate: today() + 5 * daySeconds, groupPlayerCount: 8 });
  await book({ id, date: day(5), people: 6 });
  expect(await stateOf(id)).toEqual([5, 8, false]);
  await book({ id, date: day(5), people: 7 });
  expect(await stateOf(id)).toEqual([5, 9, false]);
  await book({ id, date: day(5), status: 'Cancelled' });
  expect(await server.run(() => Groups.findOne(first ?? ''))).toMatchObject({ archived: true });
  await book({ id, date: day(5) });
  expect(await stateOf(id)).toEqual([7, 4, false]);

  // Guests may join a game that has begun; nobody takes it from those who play.
  const played = await book({ date: day(1) });
  await play(played);
  await book({ id: played, date: day(1), people: 6 });
  await book({ id: played, date: day(1), people: 6, status: 'Cancelled' });
  expect(await stateOf(played)).toEqual([3, 6, false]);
});

test('guests who booked before an update are awaited on their day, too, unless the office has chosen another', async () => {
  await sell({ groupDayCount: 30 });
  const [asBooked, moved] = [await book({ date: day(1) }), await book({ date: day(1) })];
  // An older version that ran again for a while has taken this one to another day.
  const followed = await book({ date: day(4) });
  await changeGroup((await groupOf(followed))?._id, { bookedDay: today() + daySeconds });
  await changeGroup((await groupOf(asBooked))?._id, { bookedDay: undefined });
  await changeGroup((await groupOf(moved))?._id, { bookedDay: undefined, groupGameDate: today() + 3 * daySeconds });
  const days = async () => {
    await server.run(() => setRight('days of booked groups'));
    await quiet();
    const groups = await Promise.all([asBooked, followed, moved].map(id => groupOf(id)));
    return groups.map(group => ((group?.bookedDay ?? 0) - today()) / daySeconds);
  };
  expect(await days()).toEqual([1, 4, 3]);
  // Each start of a server may ask again. By now the game is also sold for so many days.
  await callAs(server, 'adminA', addGameSetting, {
    ...tour,
    experienceRateId: family,
    gameSettings: { groupDayCount: 2 },
  });
  expect(await days()).toEqual([1, 4, 3]);
});

test('of several settings for a rate the eldest counts; other languages keep the Location’s own texts', async () => {
  await server.run(() =>
    Games.update('locationA', location => {
      location.gameName = { en: 'Town A', nl: 'Stad A' };
    }),
  );
  await sell({ groupGameName: { en: 'By night' } });
  const [eldest] = await server.run(() => GameSettings.find({}));
  const copy = await callAs(server, 'adminA', duplicateGameSetting, eldest?._id ?? '');
  await server.run(() =>
    GameSettings.update(copy, one => {
      // Both may have been made within one millisecond.
      Object.assign(one, { gameId: 'gone', isDuplicate: false, created: (one.created ?? 0) + 1 });
    }),
  );
  await callAs(server, 'adminA', updateGameSetting, { ...tour, gameSettings: eldest?.gameSettings }, eldest?._id ?? '');
  expect(await groupOf(await book())).toMatchObject({ game: { gameName: { en: 'By night', nl: 'Stad A' } } });
});

/** The guest opens the game, and the phone tells its first position. */
async function look(id: string) {
  const groupId = (await groupOf(id))?._id ?? '';
  const [players] = await server.run(() => Users.find({ groupId }));
  const record = { teamName: `Team ${randomId()}`.slice(0, 20), teamPIN: '1234', fields: {}, teamPlayerCount: 2 };
  const who = players?._id ?? '';
  const teamId = await callAs(server, who, createTeam, groupId, record, null, 'en', 0);
  await callAs(server, who, trackUser, { coords: { latitude: 52, longitude: 5 } }, teamId);
  return { groupId, teamId, who };
}

async function play(id: string): Promise<void> {
  const { who, groupId, teamId } = await look(id);
  await callAs(server, who, handleEventTriggered, groupId, teamId, 'triggerA', {});
}

test('a guest always has the game and the code of what is booked now, and hears of a new day', async () => {
  await server.run(async () => {
    const location = await Games.findOne('locationA');
    if (location) await Games.insert({ ...location, _id: 'harbourA' });
  });
  const gameSettings = { groupSendEmail: true };
  await sell(gameSettings);
  const id = await book({ date: day(1) });
  await callAs(server, 'adminA', addGameSetting, {
    ...{ ...tour, gameId: 'harbourA', experienceRateId: family },
    gameSettings,
  });
  /** Changes the booking, and gives the Location that it plays at, with how many mails the guest gets. */
  const changed = async (email: string, wish: Wish) => {
    const before = (await mailsTo(email)).length;
    await book({ id, email, ...wish });
    const group = await groupOf(id);
    const mails = (await mailsTo(email)).slice(before);
    for (const { text } of mails) expect(text).toContain(group?.groupAccessCode);
    return [group?.game._id, mails.length];
  };
  expect(await changed('right@example.com', { date: day(1) })).toEqual(['locationA', 1]);
  expect(await changed('right@example.com', { date: day(1) })).toEqual(['locationA', 0]);
  expect(await changed('right@example.com', { date: day(2) })).toEqual(['locationA', 1]);
  const first = await groupOf(id);
  expect(await changed('right@example.com', { date: day(2), rate: '99' })).toEqual(['locationA', 0]);
  expect(await changed('new@example.com', { date: day(2), rate: '99' })).toEqual(['locationA', 1]);
  // A look at the game before its day is no play.
  await look(id);
  expect(await changed('right@example.com', { date: day(3), rate: '99' })).toEqual(['locationA', 1]);
  expect(await groupOf(id)).toMatchObject({ groupGameDate: today() + 3 * daySeconds });
  expect(await changed('right@example.com', { date: day(3), rate: '22' })).toEqual(['harbourA', 1]);
  expect(await server.run(() => Groups.findOne(first?._id ?? ''))).toMatchObject({ archived: true });

  // Nobody came to the game, and the office has tidied up.
  const tidyUp = async () => server.run(async () => archiveGroup((await groupOf(id))?._id ?? ''));
  await tidyUp();
  expect(await changed('right@example.com', { date: day(7), rate: '22' })).toEqual(['harbourA', 1]);
  await tidyUp();
  expect(await changed('right@example.com', { date: day(7), rate: '21' })).toEqual(['locationA', 1]);
  await tidyUp();
  await book({ id, date: day(7), rate: '21', status: 'Cancelled' });
  expect(await changed('right@example.com', { date: day(7), rate: '22' })).toEqual(['harbourA', 1]);
  // Half a year later the night has removed it.
  const gone = (await groupOf(id))?._id;
  await server.run(() => Groups.remove(gone ?? ''));
  expect(await changed('right@example.com', { date: day(7), rate: '22' })).toEqual([undefined, 0]);
  expect(await changed('right@example.com', { date: day(9), rate: '22' })).toEqual(['harbourA', 1]);

  // Whoever has played keeps the game.
  await play(id);
  expect(await changed('right@example.com', { date: day(9), rate: '21' })).toEqual(['harbourA', 0]);
});

test('a group takes over that in which a new rate differs, once, and keeps what the office has changed', async () => {
  await sell({ groupTeamCount: 1, enforceTeamCount: true, groupFields: ['phone'] });
  const gameSettings = { enforceTeamCount: true, groupMakeTeamsMode: 'individual', groupGameName: { en: 'By night' } };
  const byPlayers = { ...gameSettings, groupFields: ['phone'] };
  await callAs(server, 'adminA', addGameSetting, { ...tour, experienceRateId: family, gameSettings: byPlayers });
  const id = await book();
  const { _id, groupAccessCode } = (await groupOf(id)) ?? {};
  await changeGroup(_id, { groupFields: ['email'], groupTeamCount: 2 });
  await look(id);
  await book({ id, rate: '22', people: 6 });
  const group = await groupOf(id);
  expect(group).toMatchObject({
    ...{ _id, groupAccessCode, groupFields: ['email'], groupPlayerCount: 6 },
    ...{ groupMakeTeamsMode: 'individual', enforceTeamCount: true, game: { gameName: { en: 'By night' } } },
  });
  expect(group).not.toHaveProperty('groupTeamCount');
  await changeGroup(_id, { groupMakeTeamsMode: 'teams' });
  await book({ id, rate: '22', people: 6 });
  expect(await groupOf(id)).toMatchObject({ groupMakeTeamsMode: 'teams' });
  await book({ id, people: 6 });
  expect(await groupOf(id)).toMatchObject({ groupTeamCount: 1, game: { gameName: { en: 'Town A' } } });
});

const told = async (subject: string) =>
  (await keptMails(server))
    .filter(mail => mail.subject === subject)
    .flatMap(({ to }) => to)
    .sort();
const office = ['admin@acme.example', 'operator@games.example'];

const jobOf = (id: string) => `booking acme-tours ${id}`;

/** Waits until a booking has been tried so often in vain, without the pauses between. */
async function tried(id: string, times: number): Promise<void> {
  for (let done = 0; done < times; done++) {
    await eventually(async () => {
      const [job] = await server.driver.query('SELECT tries FROM jobs WHERE name = $1 AND leased IS NULL', [jobOf(id)]);
      expect(job?.tries).toBe(done + 1);
    });
    if (done + 1 < times) await retry(id);
  }
  await eventually(async () =>
    expect(await server.driver.query("SELECT name FROM jobs WHERE kind = 'mail'")).toEqual([]),
  );
}

async function retry(id: string): Promise<void> {
  await server.driver.query('UPDATE jobs SET due = 0 WHERE name = $1', [jobOf(id)]);
  // Wakes whoever runs such jobs.
  await server.run(() => askAgain('acme-tours'));
}

async function notify(wish: Wish = {}): Promise<string> {
  const id = platform.book(wish);
  expect(await platform.notify(platform.notice('bookings/create', id))).toBe(200);
  return id;
}

test('a product that is sold in one way alone has its game, whether a booking names a rate or none', async () => {
  await sell({}, { experienceId: opaqueId('Experience', 12), experienceRateId: '' });
  for (const rate of ['41', '']) {
    const id = await book({ experience: '12', rate });
    await changeGroup((await groupOf(id))?._id, { groupPlayerCount: 8 });
    await book({ id, experience: '12', rate });
    expect(await groupOf(id)).toMatchObject({ groupPlayerCount: 8 });
  }
});

test('customer and operator hear once of a booking that can’t become a group', async () => {
  await sell({});
  await server.run(() => GameSettings.updateMany({}, setting => void Object.assign(setting, { gameId: 'gone' })));
  const id = await notify();
  await tried(id, 2);
  expect(await told(`No game for booking TOUR-${id}01 (acme-tours)`)).toEqual(office);
  await server.run(() => cancelJob(jobOf(id)));
});

test('a booking outlasts answers that fail; without the guest’s address the office gets the code', async () => {
  await sell({ groupSendEmail: true });
  for (const fault of ['errors', 'null', 'no day'] as const) {
    platform.faults.push(fault);
    const id = await notify();
    await tried(id, 1);
    expect(await groupOf(id)).toBeUndefined();
    await retry(id);
    await quiet();
    expect(await groupOf(id)).toMatchObject({ groupName: `TOUR-${id}01` });
  }
  platform.faults.push('no address', 'no address', 'no address');
  const id = await notify({ email: 'silent@example.com' });
  await tried(id, 2);
  expect(await groupOf(id)).toBeUndefined();
  await retry(id);
  await quiet();
  expect(await told(`No email for booking TOUR-${id}01 (acme-tours)`)).toEqual(office);
  expect(await mailsTo('silent@example.com')).toEqual([]);
  await book({ id, email: 'silent@example.com' });
  expect(await mailsTo('silent@example.com')).toHaveLength(1);
});

test('who changes to another rate gets what belongs to it, also where the platform tells the rate much later', async () => {
  await sell({ groupMakeTeamsMode: 'teams' });
  const gameSettings = { groupMakeTeamsMode: 'individual' };
  await callAs(server, 'adminA', addGameSetting, { ...tour, experienceRateId: family, gameSettings });
  const id = await book();
  platform.refusals.push(503, 503, 503);
  await notify({ id, rate: '22', people: 6 });
  await tried(id, 3);
  expect(await groupOf(id)).toMatchObject({ groupPlayerCount: 6, groupMakeTeamsMode: 'teams' });
  await retry(id);
  await quiet();
  expect(await groupOf(id)).toMatchObject({ groupMakeTeamsMode: 'individual' });

  // Nobody hears of a new booking that gets its game so soon.
  platform.refusals.push(503, 503, 503);
  const late = await notify();
  await tried(late, 3);
  expect(await groupOf(late)).toBeUndefined();
  expect(await told(`No game for booking TOUR-${late}01 (acme-tours)`)).toEqual([]);
  await retry(late);
  await quiet();
  expect(await groupOf(late)).toBeDefined();
});

test('customer and operator hear once that bookings don’t arrive; they come as soon as somebody connects', async () => {
  const subject = 'Bookings at acme-tours don’t arrive';
  await sell({});
  platform.endTokens();
  const id = await notify();
  await tried(id, 2);
  expect(await told(subject)).toEqual([]);
  await retry(id);
  await eventually(async () => expect(await told(subject)).toEqual(office));
  const other = await notify();
  await tried(other, 1);
  await connect('adminA');
  await quiet();
  for (const booked of [id, other]) expect(await groupOf(booked)).toBeDefined();
  expect(await told(subject)).toEqual(office);

  // Whatever else fails may pass within an hour.
  platform.faults.push('errors', 'errors');
  const late = await notify();
  await tried(late, 1);
  const anHour = 60 * 60 * 1000;
  await server.run(() =>
    Outages.updateMany({}, outage => void Object.assign(outage, { since: outage.since - anHour })),
  );
  await retry(late);
  await eventually(async () => expect(await told(subject)).toEqual([...office, ...office].sort()));
  // It waits for tomorrow, and comes with the first answer to another one.
  const tomorrow = `UPDATE jobs SET due = $1 WHERE name = $2 AND leased IS NULL RETURNING name`;
  await eventually(async () =>
    expect(await server.driver.query(tomorrow, [Date.now() + 24 * anHour, jobOf(late)])).toHaveLength(1),
  );
  await book();
  expect(await groupOf(late)).toBeDefined();
});

test('a booking that waited through an outage has an hour of its own before anybody hears of it', async () => {
  const [waiting, other] = [
    { domain: 'acme-tours', cartId: '501' },
    { domain: 'acme-tours', cartId: '502' },
  ];
  const fail = () => server.run(() => noteFailure(waiting, new Error('Away')));
  const pass = (hours: number) =>
    server.run(() =>
      Outages.updateMany({}, outage => void Object.assign(outage, { since: outage.since - hours * 60 * 60 * 1000 })),
    );
  const heard = async () => {
    await quiet();
    return told('No game for booking 501 (acme-tours)');
  };
  await fail();
  await pass(1);
  await fail();
  const answer = () => server.run(() => noteAnswer(other, true));
  await answer();
  await fail();
  expect(await heard()).toEqual([]);
  await pass(1);
  await answer();
  await fail();
  expect(await heard()).toEqual(office);
});

test('genuine notices are answered, whatever they are about; forged ones and other products make no group', async () => {
  await sell({});
  const count = await server.run(() => Groups.count());
  for (const topic of ['apps/uninstall', 'experiences/update', '']) {
    expect(await platform.notify(platform.notice(topic))).toBe(200);
  }
  const notice = platform.notice('bookings/create', platform.book());
  const hmac = notice['x-bokun-hmac'] ?? '';
  const forged = { ...notice, 'x-bokun-booking-id': opaqueId('Booking', 999) };
  expect(await platform.notify(forged)).toBe(403);
  expect((await fetch(`${server.url}/bookings/other`, { method: 'POST', headers: notice })).status).toBe(404);
  await book({ status: 'Cancelled' });
  await book({ status: 'Reserved' });
  // Whoever was checked in before our first answer plays today, and not for a day that is over.
  await book({ status: 'Arrived', date: day(-2) });
  // This notice has waited for long.
  await book({ date: day(-9) });
  const [other] = await toursOf(await book({ experience: '12' }));
  expect(other).not.toHaveProperty('groupId');
  expect(await server.run(() => Groups.count())).toBe(count);

  const inBase64 = { ...notice, 'x-bokun-hmac': Buffer.from(hmac, 'hex').toString('base64') };
  expect(await platform.notify(inBase64)).toBe(200);
  await book({ status: 'Arrived' });
  expect(await server.run(() => Groups.count())).toBe(count + 2);
});

test('where the operator’s staff have connected a customer, the customer’s own account has its groups', async () => {
  await sell({});
  await connect('root');
  expect(await groupOf(await book())).toMatchObject({ user: 'adminA', _groupId: ['acme', 'TrovelRoot'] });
  await server.run(() => Integrations.remove({ userId: 'adminA' }));
  await server.run(() => Users.update('colleagueA', user => void Object.assign(user, { useCredits: true })));
  expect(await groupOf(await book())).toMatchObject({ user: 'colleagueA' });
});

test('nobody takes the guests of others by settings for what these sell; the staff hear who wants to', async () => {
  await sell({});
  await connect('root');
  const setting = { ...elsewhere, experienceId: '12', experienceRateId: '31' };
  const id = await callAs(server, 'adminB', addGameSetting, setting);
  await server.transaction(() => noteStranger('bolt', '1.1.1.1'));
  const tours = [{ experience: '12', rate: '31' }];
  const waiting = await notify({ tours });
  await tried(waiting, 2);
  expect(await groupOf(waiting)).toBeUndefined();
  expect(await told(`No game for booking TOUR-${waiting}01 (acme-tours)`)).toContain('operator@games.example');
  // Once the staff have saved the settings themselves, the guest gets the game.
  await callAs(server, 'root', updateGameSetting, setting, id);
  await retry(waiting);
  await quiet();
  expect(await groupOf(waiting)).toMatchObject({ _groupId: ['bolt', 'TrovelRoot'] });

  // Whoever has connected the domain, too, takes nobody's guests.
  await server.run(() => Groups.remove({ createdBy: 'bokun' }));
  await server.transaction(() => noteStranger('bolt', '1.1.1.1'));
  const own = { supplier: 'BOKUN', code: '', isPending: false, bokun: { domain: 'acme-tours' } } as const;
  await server.run(() => Integrations.insert({ ...own, userId: 'adminB', started: 1 }));
  expect(await groupOf(await book({ tours }))).toMatchObject({ _groupId: ['bolt', 'TrovelRoot'] });
});

test('whoever booked gets the code, by the template of the service where there is one', async () => {
  const name = await callAs(server, 'adminA', getPostmarkSettings, 'default');
  const { data } = await callAs(server, 'adminA', fetchAllPostmarkTemplates, name);
  expect(data.Templates).toEqual([{ TemplateId: 7, Name: 'Welcome' }]);
  const withTemplate = (en: string | number) => ({ groupSendEmail: true, groupMailTemplate: { templateId: { en } } });

  await sell(withTemplate('7'));
  const group = await groupOf(await book());
  await eventually(() => expect(mailService.sent).toHaveLength(1));
  expect(mailService.sent[0]).toMatchObject({
    To: 'guest@example.com',
    TemplateModel: { gameName: 'Town A', accessCode: group?.groupAccessCode, gameDate: writeGameDay(today()) },
  });

  // The settings name a template that the service has lost, and none at all; the platform has its own code for Chinese.
  await server.run(() =>
    Games.update('locationA', location => {
      location.gameLanguages = ['nl', 'en', 'cn'];
    }),
  );
  for (const [template, language, own] of [
    [8, 'en_GB', 'en'],
    ['none', 'zh', 'cn'],
    ['none', 'es', 'en'],
  ] as const) {
    await sell({ ...withTemplate(template), groupLanguages: ['nl', 'en', 'cn'] });
    const email = `${language}@example.com`;
    const { groupAccessCode = '' } = (await groupOf(await book({ email, language }))) ?? {};
    const [mail] = await eventually(async () => {
      const mails = await mailsTo(email);
      expect(mails).toHaveLength(1);
      return mails;
    });
    expect(mail?.html).toContain(`/login?qac=${groupAccessCode}&#38;lang=${own}`);
  }
});

test('an account that leaves while the platform answers has an heir, who gets the booking', async () => {
  await sell({});
  await connect('adminA');
  platform.late.push(700);
  const id = await notify();
  await eventually(() => expect(platform.late).toEqual([]));
  await callAs(server, 'colleagueA', removeUserAccount, 'adminA');
  await tried(id, 1);
  await retry(id);
  await quiet();
  expect(await groupOf(id)).toMatchObject({ user: 'colleagueA' });
});
