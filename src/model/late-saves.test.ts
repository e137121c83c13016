import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callNamedAs, testServer } from '#platform/server/testing.ts';
import './all.server.ts';
import * as model from './registry.ts';
import { makeWorld } from './testing/world.server.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());

const call = (name: string, ...args: unknown[]) => callNamedAs(server, 'adminA', name, ...args) as Promise<string>;
const within = (value: object) => ({ genericProperties: value });
const place = { gameId: 'locationA', groupLanguages: ['en'] };
const group = { ...place, groupName: 'Late', groupGameDate: '05-03-2099', groupTeamCount: 3 };
const mail = { gameTypeSendScores: 'all', gameTypeSendPhotos: 'none', gameTypeSendScoresTo: 'participants' };
const name = { eventName: { en: 'Gate' }, eventDescription: { en: 'Old' } };
const booked = { gameTypeId: 'typeA', gameId: 'locationA' };

const look = { gameTypeTheme: 'themeA', gameTypeOverlayImage: { url: '/files/a.png' } };
const nothing = Object.fromEntries(
  ['eventFaIcon', 'eventQuizModeProperties', ...Object.keys(look)].map(field => [field, undefined]),
);

interface Form {
  /** What both authors saw, and what each of them changed. */
  before: object;
  first: object;
  late: object;
  make?: () => Promise<string>;
  save(values: object, id: string, before?: object): Promise<unknown>;
  read(id: string): Promise<unknown>;
  /** The record afterwards, where it isn't what both changed. */
  stored?: object;
}

const forms: Record<string, Form> = {
  'the day of a group, and a route that was taken away': {
    before: { ...group, groupGPX: { title: 'Walk', url: 'https://files.example/walk.gpx' } },
    first: { groupGameDate: '20-03-2099', groupGPX: null },
    late: { groupTeamCount: 9 },
    make: () => call('addGroup', group),
    save: (values, groupId, before) => call('updateGroup', { ...values, groupId, before }),
    read: id => model.Groups.findOne(id),
    stored: { groupGameDate: Date.UTC(2099, 2, 20) / 1000, groupGPX: null, groupTeamCount: 9 },
  },
  'the settings of a trigger': {
    before: within({ eventTimerTimeout: 45, eventMultiUse: false, eventQuizMode: true }),
    first: within({ eventTimerTimeout: 5, eventMultiUse: false }),
    late: within({ eventTimerTimeout: 45, eventMultiUse: true, eventQuizMode: true }),
    save: (values, _, before) => call('updateGameTypeEvent', 'triggerA', { ...values, before }),
    read: async () => ({
      ...within({ eventQuizMode: undefined, ...(await model.GameTypeEvents.findOne('triggerA'))?.genericProperties }),
    }),
    stored: within({ eventTimerTimeout: 5, eventMultiUse: true, eventQuizMode: undefined }),
  },
  'the symbol, the radius and the scores that a trigger no longer has': {
    before: { eventRadius: 20, ...within({ eventFaIcon: 'star', eventQuizModeProperties: ['scoreA'] }) },
    first: { eventRadius: null, ...within({}) },
    late: within({ eventFaIcon: 'star', eventQuizModeProperties: ['scoreA'], eventMultiUse: true }),
    save: (values, _, before) => call('updateGameTypeEvent', 'triggerA', { ...values, before }),
    read: async () => {
      const { eventRadius, genericProperties } = (await model.GameTypeEvents.findOne('triggerA')) ?? {};
      return { eventRadius, ...within({ ...nothing, ...genericProperties }) };
    },
    stored: { eventRadius: null, ...within({ ...nothing, eventMultiUse: true }) },
  },
  'the limits of time that an action no longer has': {
    before: { timeout: 30, duration: 60, highQuality: false },
    first: { timeout: '', duration: '' },
    late: { highQuality: true },
    save: (genericProperties, _, before) =>
      call('updateGameTypeEventAction', 'questionA', { genericProperties, before }, 'askopenquestion'),
    read: async () => {
      const settings = (await model.GameTypeEventActions.findOne('questionA'))?.genericProperties;
      return { timeout: undefined, duration: undefined, ...settings };
    },
    stored: { timeout: undefined, duration: undefined, highQuality: true },
  },
  'the look and the picture that a game type no longer has': {
    before: within({ ...look, gameTypeNoGps: false }),
    first: within({ gameTypeNoGps: false }),
    late: within({ ...look, gameTypeNoGps: true }),
    save: (values, _, before) => call('updateGameType', 'typeA', { ...values, before }),
    read: async () => within({ ...nothing, ...(await model.GameTypes.findOne('typeA'))?.genericProperties }),
    stored: within({ ...nothing, gameTypeNoGps: true }),
  },
  'the starting value of a property': {
    before: { ...within({ propertyDefault: '10' }), propertyAlert: true },
    first: within({ propertyDefault: '50' }),
    late: { propertyAlert: false },
    save: (values, _, before) => call('updateGameTypeProperty', 'scoreA', { ...values, before }),
    read: () => model.GameTypeProperties.findOne('scoreA'),
    stored: { ...within({ propertyDefault: 50 }), propertyAlert: false },
  },
  'the texts of a trigger at a Location': {
    before: name,
    first: { eventName: { en: 'Gate', nl: 'Poort' } },
    late: { eventDescription: { en: 'New' } },
    save: (values, _, before) => {
      const { eventName, eventDescription } = values as typeof name;
      const place = ['locationA', 'triggerA', eventName, eventDescription, false];
      return call('updateGameEventNameDescription', ...place, before);
    },
    read: async () => (await model.Games.findOne('locationA'))?.events[0],
  },
  'the colours of a theme': {
    before: { name: 'Sea', newTheme: { text: '#000000', alert: '#000000' } },
    first: { newTheme: { text: '#ffffff', alert: '#000000' } },
    late: { newTheme: { text: '#000000', alert: '#ff0000' } },
    make: () => call('createTheme', { name: 'Sea' }),
    save: (values, id, before) => call('updateTheme', id, values, before),
    read: id => model.Themes.findOne(id),
    stored: { name: 'Sea', newTheme: { text: '#ffffff', alert: '#ff0000' } },
  },
  'the mail after the game': {
    before: { ...mail, gameTypeSendScoresFromName: 'Ann', gameTypeSendScoresFromEmail: 'default' },
    first: { gameTypeSendScoresFromName: 'Bob' },
    late: { gameTypeSendScoresBcc: 'a@b.example' },
    save: (values, _, before) => call('updateGameTypeEmailDetails', 'typeA', { ...values, before }),
    read: async () => (await model.GameTypes.findOne('typeA'))?.genericProperties,
  },
  'the settings of bookings': {
    before: {
      ...booked,
      experienceId: '11',
      experienceRateId: '21',
      gameSettings: { groupTeamCount: 2, groupDayCount: 30, groupNamePrefix: 'Tour' },
    },
    first: { experienceId: '12', experienceRateId: '', gameSettings: { groupTeamCount: 8, groupDayCount: 30 } },
    late: { gameSettings: { groupTeamCount: 2, groupDayCount: 5, groupNamePrefix: 'Tour' } },
    make: () => call('addGameSetting', booked),
    save: (values, id, before) => call('updateGameSetting', { ...values, before }, id),
    read: async id => {
      const { experienceId, experienceRateId, gameSettings } = (await model.GameSettings.findOne(id)) ?? {};
      return { experienceId, experienceRateId, gameSettings: { groupNamePrefix: undefined, ...gameSettings } };
    },
    stored: {
      experienceId: '12',
      experienceRateId: undefined,
      gameSettings: { groupTeamCount: 8, groupDayCount: 5, groupNamePrefix: undefined },
    },
  },
};

test.each(Object.entries(forms))('a save that comes late takes nothing back: %s', async (_, form) => {
  const { before, first, late, make, save, read, stored = { ...first, ...late } } = form;
  const id = (await make?.()) ?? '';
  await save(before, id);
  await save({ ...before, ...first }, id, before);
  await save({ ...before, ...late }, id, before);
  expect(await server.run(() => read(id))).toMatchObject(stored);
});
