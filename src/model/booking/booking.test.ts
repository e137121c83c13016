import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createNodeClient } from '#platform/client/client-node.ts';
import { hashPassword, setPassword } from '#platform/server/accounts/passwords.ts';
import { cancelJob } from '#platform/server/jobs.ts';
import { keptMails } from '#platform/server/mail.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import { fetchAllPostmarkTemplates, getPostmarkSettings } from '../mails/mail-service.ts';
import { startMailService } from '../mails/mail-stand-in.server.ts';
import { today, writeGameDay } from '../places/game-day.ts';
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
import { startBookingPlatform } from './booking-stand-in.server.ts';

const application = { DOMAIN: 'acme-tours', APP_API_KEY: 'key', APP_API_SECRET: 'secret', APP_SCOPE: 'a,b' };
let server: Server;
let platform: Awaited<ReturnType<typeof startBookingPlatform>>;
let mailService: Awaited<ReturnType<typeof startMailService>>;

beforeAll(async () => {
  platform = await startBookingPlatform(application, () => server.url);
  mailService = await startMailService();
  const outside = { ...platform.settings, ...mailService.settings, ALLOW_PRIVATE_ADDRESSES: true };
  server = await testServer({ settings: { private: { ...outside, MAIL_ADMIN: 'operator@games.example' } } });
  await makeWorld(server);
  await server.run(async () => setPassword('adminA', await hashPassword('Secret1')));
});
afterAll(async () => {
  await server.close();
  await Promise.all([platform.close(), mailService.close()]);
});

type Query = Record<string, string>;
const record = (query: URLSearchParams): Query => Object.fromEntries(query);

async function signIn(bokunData: Query): Promise<void> {
  const client = createNodeClient({ url: server.url });
  try {
    await client.login('bokunLogin', { username: 'adminA', password: 'Secret1', bokunData });
  } finally {
    client.close();
  }
}

/** Goes to the platform as the customer's browser does, and gives what the platform sends back. */
async function agree(): Promise<Query> {
  const answer = await fetch(await callAs(server, 'adminA', getBokunUrl, 'https://games.example/oauth/'), {
    redirect: 'manual',
  });
  return record(new URL(answer.headers.get('location') ?? '').searchParams);
}

const connection = () => server.run(() => Integrations.findOne({ userId: 'adminA' }));

test('a customer connects the booking account, and its token stays on the server', async () => {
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
    { node: { id: '11', name: 'City tour', rates: [{ id: '21', name: 'Team' }] } },
  ]);
});

const tour = { gameId: 'locationA', gameTypeId: 'typeA', experienceId: '11', experienceRateId: '21' };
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
  expect(await callAs(server, 'adminA', updateGameSetting, { ...tour, experienceRateId: '22' }, copy)).toBe(1);
  expect(await server.run(() => GameSettings.findOne(copy))).toMatchObject({ partition: 'acme', isDuplicate: false });
});

const taken = (id: string | undefined) =>
  eventually(async () => {
    const booking = await server.run(() => BokunBookings.findOne({ bookingId: id ?? '' }));
    expect(booking).toBeDefined();
    return booking;
  });

async function bookTour(gameSettings: object, booked: Parameters<typeof platform.book>[0] = {}) {
  await server.run(() => GameSettings.remove({}));
  await callAs(server, 'adminA', addGameSetting, { ...tour, gameSettings });
  const notice = platform.book(booked);
  expect((await platform.notify(notice)).status).toBe(200);
  return { notice, booking: await taken(notice['x-bokun-booking-id']) };
}

test('a booking received twice makes one group, by the stored settings', async () => {
  const settings = { groupNamePrefix: 'Web ', groupDayCount: 2, groupLanguages: ['en', 'fr'], groupFields: ['phone'] };
  const { notice, booking } = await bookTour(settings);
  await platform.notify(notice);
  await platform.notify(notice);
  const bookingId = notice['x-bokun-booking-id'] ?? '';
  const groups = () => server.run(() => Groups.find({ bokunBookingId: bookingId }));
  await eventually(async () =>
    expect(await server.driver.query('SELECT name FROM jobs WHERE kind = $1', ['booking'])).toEqual([]),
  );
  expect(await groups()).toMatchObject([
    {
      _id: booking?.groupId,
      _groupId: ['acme', 'TrovelRoot'],
      groupName: `Web TOUR-${bookingId}`,
      groupGameDate: today() + 2 * 24 * 60 * 60,
      groupLanguages: ['en'],
      groupPlayerCount: 4,
      groupFields: ['phone'],
      createdBy: 'bokun',
    },
  ]);
});

const day = (days: number) => new Date((today() + days * 24 * 60 * 60) * 1000).toISOString().slice(0, 10);

/** Changes a booking, and waits until all that follows from it is done. */
async function change(id: string | undefined, more: Parameters<typeof platform.book>[0]): Promise<void> {
  await platform.notify(platform.book({ id, ...more }));
  await eventually(async () => {
    const kinds = ['booking', 'store group', 'mail'];
    expect(await server.driver.query('SELECT name FROM jobs WHERE kind = ANY($1)', [kinds])).toEqual([]);
  });
}

test('a game follows its booking to another day, and is called off with it, until its first team has begun', async () => {
  const stateOf = async (groupId = '') => {
    const group = await server.run(() => Groups.findOne(groupId));
    const days = ((group?.groupGameDate ?? 0) - today()) / (24 * 60 * 60);
    return [days, group?.groupPlayerCount, !!group?.archived];
  };
  const { booking } = await bookTour({ groupDayCount: 2 }, { date: day(1) });
  expect(await stateOf(booking?.groupId)).toEqual([3, 4, false]);
  // The booking changes again before the platform has answered to the first change.
  platform.late.push(300);
  await platform.notify(platform.book({ id: booking?.bookingId, date: day(4) }));
  await eventually(() => expect(platform.late).toEqual([]));
  await change(booking?.bookingId, { date: day(9), totalParticipants: 6 });
  await sleep(350);
  expect(await stateOf(booking?.groupId)).toEqual([11, 6, false]);
  // The office has heard of an earlier day, and of two more who pay at the door.
  await server.run(() =>
    Groups.update(booking?.groupId ?? '', group => {
      Object.assign(group, { groupGameDate: today() + 5 * 24 * 60 * 60, groupPlayerCount: 8 });
    }),
  );
  await change(booking?.bookingId, { date: day(5), totalParticipants: 6 });
  expect(await stateOf(booking?.groupId)).toEqual([5, 8, false]);
  await change(booking?.bookingId, { date: day(5), totalParticipants: 6, status: 'CANCELLED' });
  expect(await stateOf(booking?.groupId)).toEqual([5, 8, true]);
  await change(booking?.bookingId, { date: day(5) });
  const again = await taken(booking?.bookingId);
  expect(await stateOf(again?.groupId)).toEqual([7, 4, false]);

  const { booking: played } = await bookTour({}, { date: day(1) });
  await server.run(() => Groups.update(played?.groupId ?? '', group => void Object.assign(group, { activated: true })));
  await change(played?.bookingId, { date: day(2) });
  await change(played?.bookingId, { date: day(2), status: 'CANCELLED' });
  expect(await stateOf(played?.groupId)).toEqual([1, 4, false]);
});

test('a guest always has the code of the game that is booked now, and hears of a new day', async () => {
  await server.run(async () => {
    const location = await Games.findOne('locationA');
    if (location) await Games.insert({ ...location, _id: 'harbourA' });
  });
  const { booking } = await bookTour({ groupSendEmail: true }, { date: day(1) });
  const gameSettings = { groupSendEmail: true };
  await callAs(server, 'adminA', addGameSetting, { ...tour, gameId: 'harbourA', experienceRateId: '22', gameSettings });
  const id = booking?.bookingId;
  const groupNow = async () => {
    const { groupId = '' } = (await taken(id)) ?? {};
    return server.run(() => Groups.findOne(groupId));
  };
  /** Changes the booking, and gives the Location that it plays at, with how many mails the guest gets. */
  const changed = async (email: string, more: Parameters<typeof platform.book>[0]) => {
    const before = (await keptMails(server)).length;
    await change(id, { customer: { email }, ...more });
    const group = await groupNow();
    const mails = (await keptMails(server)).slice(before).filter(({ to }) => to === email);
    for (const { text } of mails) expect(text).toContain(group?.groupAccessCode);
    return [group?.game._id, mails.length];
  };
  expect(await changed('right@example.com', { date: day(1) })).toEqual(['locationA', 1]);
  expect(await changed('right@example.com', { date: day(1) })).toEqual(['locationA', 0]);
  expect(await changed('right@example.com', { date: day(2) })).toEqual(['locationA', 1]);
  const first = await groupNow();
  expect(await changed('right@example.com', { date: day(2), rate: { id: '99' } })).toEqual(['locationA', 0]);
  expect(await changed('new@example.com', { date: day(2), rate: { id: '99' } })).toEqual(['locationA', 1]);
  expect(await changed('right@example.com', { date: day(2), rate: { id: '22' } })).toEqual(['harbourA', 1]);
  expect(await server.run(() => Groups.findOne(first?._id ?? ''))).toMatchObject({ archived: true });

  // Nobody came to the game, and the office has tidied up.
  const tidyUp = async () => server.run(async () => archiveGroup((await groupNow())?._id ?? ''));
  await tidyUp();
  expect(await changed('right@example.com', { date: day(7), rate: { id: '22' } })).toEqual(['harbourA', 1]);
  await tidyUp();
  expect(await changed('right@example.com', { date: day(7), rate: { id: '21' } })).toEqual(['locationA', 1]);
  await tidyUp();
  await change(id, { date: day(7), rate: { id: '21' }, status: 'CANCELLED' });
  expect(await changed('right@example.com', { date: day(7), rate: { id: '22' } })).toEqual(['harbourA', 1]);
});

test('customer and operator hear once of a booking that can’t become a group', async () => {
  await server.run(() => GameSettings.updateMany({}, setting => void Object.assign(setting, { gameId: 'gone' })));
  const notice = platform.book();
  const id = notice['x-bokun-booking-id'];
  for (let i = 0; i < 2; i++) {
    await platform.notify(notice);
    await eventually(async () => {
      const [job] = await server.driver.query("SELECT tries FROM jobs WHERE name LIKE '%' || $1", [` ${id}`]);
      expect(job?.tries).toBeGreaterThan(0);
      expect(await server.driver.query("SELECT name FROM jobs WHERE kind = 'mail'")).toEqual([]);
    });
  }
  const told = (await keptMails(server)).filter(
    ({ subject }) => subject === `No game for booking TOUR-${id} (acme-tours)`,
  );
  expect(told.flatMap(({ to }) => to).sort()).toEqual(['admin@acme.example', 'operator@games.example']);
  expect(told[0]?.html).toContain('No Location found');
  await server.run(() => cancelJob(`booking acme-tours ${id}`));
});

test('a forged notice, a cancelled booking and another product make no group', async () => {
  const count = await server.run(() => Groups.count());
  const notice = platform.book();
  const next = { ...notice, 'x-bokun-booking-id': '999' };
  expect((await platform.notify(next)).status).toBe(403);
  expect((await fetch(`${server.url}/bookings/other`, { method: 'POST', headers: notice })).status).toBe(404);
  await platform.notify(platform.book({ status: 'CANCELLED' }));
  const { booking } = await bookTour({}, { experience: { id: '12' } });
  expect(booking).not.toHaveProperty('groupId');
  expect(await server.run(() => Groups.count())).toBe(count);
});

test('whoever booked gets the code, by the template of the service where there is one', async () => {
  const name = await callAs(server, 'adminA', getPostmarkSettings, 'default');
  const { data } = await callAs(server, 'adminA', fetchAllPostmarkTemplates, name);
  expect(data.Templates).toEqual([{ TemplateId: 7, Name: 'Welcome' }]);
  const withTemplate = (en: string | number) => ({ groupSendEmail: true, groupMailTemplate: { templateId: { en } } });

  const { booking } = await bookTour(withTemplate('7'));
  const group = await server.run(() => Groups.findOne(booking?.groupId ?? ''));
  await eventually(() => expect(mailService.sent).toHaveLength(1));
  expect(mailService.sent[0]).toMatchObject({
    To: 'guest@example.com',
    TemplateModel: { gameName: 'Town A', accessCode: group?.groupAccessCode, gameDate: writeGameDay(today()) },
  });

  // The settings name a template that the service has lost, and none at all; the platform has its own code for Chinese.
  await server.run(() =>
    Games.update('locationA', location => {
      location.gameLanguages = ['en', 'cn'];
    }),
  );
  for (const [template, language, own] of [
    [8, 'en', 'en'],
    ['none', 'zh', 'cn'],
  ] as const) {
    const customer = { email: `${template}@example.com`, language };
    const settings = { ...withTemplate(template), groupLanguages: ['en', 'cn'] };
    const { booking } = await bookTour(settings, { customer });
    const { groupAccessCode = '' } = (await server.run(() => Groups.findOne(booking?.groupId ?? ''))) ?? {};
    const mail = await eventually(async () => {
      const found = (await keptMails(server)).find(({ to }) => to === `${template}@example.com`);
      expect(found).toBeDefined();
      return found;
    });
    expect(mail?.html).toContain(`/login?qac=${groupAccessCode}&#38;lang=${own}`);
  }
});
