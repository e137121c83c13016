import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { distanceAndAngle } from '#core/geometry.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, readAs, testServer } from '#platform/server/testing.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import { setEventRadius } from '../places/copied-triggers.ts';
import { gameOfTeam } from '../places/copy-model.ts';
import { Groups, Teams, Tracks } from '../registry.ts';
import { people } from '../testing/people.ts';
import { makeWorld } from '../testing/world.server.ts';
import { TestGame } from './engine/test-game.ts';
import {
  moveLocation,
  placeRandomEvents,
  placeUserLatLngEvent,
  removeMapOverlay,
  trackUser,
} from './map-operations.ts';
import { withPlacedTriggers } from './placed-triggers.ts';
import type { Visit } from './progress.ts';
import { createTeam } from './team-operations.ts';
import type { Team } from './teams.ts';
import { handleEventTriggered } from './trigger-entry.ts';

const { player, host } = people;
const { group } = new TestGame({
  chest: { settings: { eventPlacement: 'random_login', eventPlacementDistanceMin: 100, eventPlacementDistance: 100 } },
  spring: { settings: { eventMultiUse: true }, actions: [['changeproperty', { operator: 'sum', value: 1 }, 'points']] },
  well: { settings: { eventMultiUse: true }, actions: [['changeproperty', { operator: 'sum', value: 10 }, 'points']] },
  tower: { settings: { eventPlacement: 'user', blankEventUponPlacement: 'built' } },
  built: {
    kind: 'blank',
    actions: [
      ['changeproperty', { operator: 'sum', value: 1 }, 'points'],
      ['changelatlngactive', { value: false }, 'tower'],
    ],
  },
  lookout: { kind: 'qrcode', actions: [['changelatlngcompass', { value: true }, 'tower']] },
  beacon: { kind: 'qrcode', actions: [['changelatlngcompass', { value: true, appliesTo: 'group' }, 'tower']] },
});

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
});
afterAll(() => server.close());
beforeEach(() =>
  server.transaction(async () => {
    await Groups.update('groupA', draft => void Object.assign(draft, { game: group.game, events: [] }));
    await Teams.updateMany({ groupId: 'groupA' }, draft => void Object.assign(draft, gameOfTeam(group)));
  }),
);

const named = <T extends { _id: string }>(records: readonly T[], id: string): T => {
  const found = records.find(({ _id }) => _id === id);
  if (!found) throw new Error(`There is no ${id}.`);
  return found;
};
const teamOf = (id: string) => server.run(() => Teams.findOne(id)) as Promise<Team>;
const at = (latitude: number, longitude = 5) => ({ coords: { latitude, longitude, accuracy: 8, speed: null } });
const placeOf = async (trigger: string, teamId = 'teamA') =>
  (await teamOf(teamId)).events.find(({ _id }) => _id === trigger)?.latlng;
/** How far from a point the triggers lie, in metres. */
const reach = async (latitude: number, teamId = 'teamA') => {
  const { lat, lng } = (await placeOf('chest', teamId)) ?? { lat: 0, lng: 0 };
  return Number(distanceAndAngle(latitude, 5, lat, lng).distance);
};

test('a team’s first position places what the game hides near it, and the newest position is kept', async () => {
  expect(await callAs(server, player, trackUser, at(52), 'teamA')).toBe(1);
  expect(await reach(52)).toBeCloseTo(100, 0);
  const hidden = await placeOf('chest');
  await Promise.all([52.1, 52.2].map(latitude => callAs(server, player, trackUser, at(latitude), 'teamA')));
  expect(await placeOf('chest')).toEqual(hidden);
  const tracks = await server.run(() => Tracks.find({}));
  expect(tracks).toMatchObject([
    { team: 'teamA', groupId: 'groupA', userId: player, _groupId: ['acme', 'TrovelRoot'] },
  ]);
  expect(tracks[0]?.coords).toEqual(at(52.2).coords);

  const { lastUpdated } = await teamOf('teamA');
  await callAs(server, host, placeRandomEvents, 'teamA', null, true, 'team');
  expect(await reach(52.2)).toBeCloseTo(100, 0);
  // The team is billed until it last played, whatever its game leader does later.
  expect((await teamOf('teamA')).lastUpdated).toBe(lastUpdated);
  await expect(callAs(server, host, placeRandomEvents, 'teamA2', null, true, 'team')).rejects.toMatchObject({
    code: 404,
  });
});

test('a game leader hides it for all at once, also for teams to come', async () => {
  await callAs(server, host, placeRandomEvents, 'groupA', at(50), true, 'group');
  const hidden = await placeOf('chest');
  const late = await callAs(server, player, createTeam, 'groupA', { teamName: 'Late' }, null, 'en');
  await callAs(server, player, trackUser, at(40), late);
  expect([await placeOf('chest', 'teamA2'), await placeOf('chest', late)]).toEqual([hidden, hidden]);
  expect(await reach(50)).toBeCloseTo(100, 0);
});

test('players get their own team’s position, and the others’ only while their team may see them', async () => {
  await callAs(server, player, trackUser, at(52), 'teamA');
  const seen = async (who: string, ...named: unknown[]) =>
    (await readAs(server, who, 'Tracks', 'groupA', ...named)).Tracks?.length;
  const own = [null, 'teamA'];
  const lead = (groupMainMode: boolean) =>
    server.run(() => Groups.update('groupA', group => void Object.assign(group, { groupMainMode })));
  expect([await seen(host), await seen(player), await seen(player, ...own)]).toEqual([2, undefined, undefined]);
  // Where one phone leads, the others of its team follow it.
  await lead(true);
  expect([await seen(player, ...own), await seen(people.neighbour, ...own)]).toEqual([1, undefined]);
  await lead(false);
  await server.run(() => Teams.update('teamA', team => void Object.assign(team, { othersVisible: { visible: true } })));
  expect([await seen(player, ...own), await seen(player, null, 'teamA2')]).toEqual([2, undefined]);
  await server.run(() => Teams.update('teamA', team => void Object.assign(team, { invisible: true })));
  expect([await seen(player, ...own), await seen(host)]).toEqual([1, 2]);
  await server.run(() => Teams.update('teamA', team => void Object.assign(team, { invisible: false })));
});

test('a trigger that a team was given is on everybody’s map after a double tap: once', async () => {
  const tower = (await teamOf('teamA')).events.find(({ _id }) => _id === 'tower');
  const waiting = ['first', 'second'].map(placementId => ({ ...tower, placementId }));
  await server.run(() =>
    Teams.update('teamA', team => {
      team.placeableEvents = waiting as Team['placeableEvents'];
      // The chain that gave the tower to this team has shown it to this team alone.
      for (const { _id, genericProperties } of team.events) genericProperties.eventVisible = _id === 'tower';
    }),
  );
  const tap = () => callAs(server, player, placeUserLatLngEvent, 'teamA', 'tower', 'first', { lat: 1, lng: 2 });
  await Promise.all([tap(), tap()]);
  const team = await teamOf('teamA');
  expect(team.placeableEvents).toMatchObject([{ placementId: 'second' }]);
  expect(team.properties.find(({ _id }) => _id === 'points')?.value).toBe(1);
  expect(team.eventSteps).toMatchObject([{ eventId: 'built', placementId: 'first' }]);
  expect(team.placedEvents).toMatchObject([{ placementId: 'first', genericProperties: { eventActive: false } }]);
  const placed = (await server.run(() => Groups.findOne('groupA')))?.events;
  expect(placed).toMatchObject([{ _id: 'tower', placementId: 'first', latlng: { lat: 1, lng: 2 } }]);
  expect(withPlacedTriggers(await teamOf('teamA2'), placed ?? []).at(-1)?.genericProperties.eventVisible).toBe(true);
});

test('a compass leads a team to what it has placed, before or after that; one for all leads everybody to all', async () => {
  const place = async (teamId: string, who: string) => {
    const tower = { ...named(group.game.events, 'tower'), placementId: teamId };
    await server.run(() => Teams.update(teamId, team => void Object.assign(team, { placeableEvents: [tower] })));
    await callAs(server, who, placeUserLatLngEvent, teamId, 'tower', teamId, { lat: 1, lng: 2 });
  };
  const follows = async (teamId: string) => {
    const placed = (await server.run(() => Groups.findOne('groupA')))?.events ?? [];
    return withPlacedTriggers(await teamOf(teamId), placed).flatMap(({ latlng, placementId, genericProperties }) =>
      latlng && genericProperties.compassActive ? placementId : [],
    );
  };
  const fire = (teamId: string, trigger: string) =>
    callAs(server, host, handleEventTriggered, 'groupA', teamId, trigger);

  await fire('teamA', 'lookout');
  await place('teamA', player);
  await place('teamA2', player);
  expect([await follows('teamA'), await follows('teamA2')]).toEqual([['teamA'], []]);
  await fire('teamA2', 'lookout');
  expect([await follows('teamA'), await follows('teamA2')]).toEqual([['teamA'], ['teamA2']]);
  await fire('teamA', 'beacon');
  const both = ['teamA', 'teamA2'];
  expect([await follows('teamA'), await follows('teamA2')]).toEqual([both, both]);
});

test('a game leader moves a trigger for one team, or for all and those to come', async () => {
  const here = { lat: 3, lng: 4 };
  expect(await callAs(server, host, moveLocation, 'groupA', 'teamA', 'tower', here)).toBe(1);
  expect([await placeOf('tower'), await placeOf('tower', 'teamA2')]).toEqual([here, undefined]);
  expect(await callAs(server, host, moveLocation, 'groupA', 'strangeA', 'tower', here)).toBe(0);
  const { lastUpdated } = (await teamOf('teamA2')) ?? {};
  expect(await callAs(server, host, moveLocation, 'groupA', null, 'tower', here)).toBe(1);
  expect(await teamOf('teamA2')).toMatchObject({ lastUpdated });
  const { game } = (await server.run(() => Groups.findOne('groupA'))) ?? group;
  expect([await placeOf('tower', 'teamA2'), game.events.find(({ _id }) => _id === 'tower')?.latlng]).toEqual([
    here,
    here,
  ]);
});

test('a correction of the group’s game reaches all of its teams, however many there are', async () => {
  const { _id, ...team } = await teamOf('teamA2');
  const more = Array.from({ length: 25 }, (_, i) => ({ ...team, _id: `more${i}`, teamName: `More ${i}` }));
  await server.transaction(() => Teams.insertMany(more));
  await callAs(server, 'adminA', setEventRadius, 'groupA', 'spring', 40, true);
  const radii = async () =>
    (await server.run(() => Teams.find({ groupId: 'groupA' }))).map(
      ({ events }) => named(events, 'spring').eventRadius,
    );
  await eventually(async () => expect(new Set(await radii())).toEqual(new Set([40])));
});

test('a closed overlay is gone', async () => {
  await server.run(() => Teams.update('teamA', team => void Object.assign(team, { mapOverlay: { visible: true } })));
  expect(await callAs(server, player, removeMapOverlay, 'teamA')).toBe(1);
  expect(await teamOf('teamA')).not.toHaveProperty('mapOverlay');
  expect(await callAs(server, player, removeMapOverlay, 'gone')).toBe(0);
});

test('a place counts once at each visit of a team, however late its phones are taken out there', async () => {
  const place = { lat: 52, lng: 5 };
  await server.run(() =>
    Teams.update('teamA', ({ events }) => {
      named(events, 'spring').latlng = place;
      // 50 m away: the circles of both reach 23 m.
      named(events, 'well').latlng = { ...place, lat: 52.00045 };
    }),
  );
  /** Lets some minutes pass between what comes before and after. */
  const later = async (minutes = 5) => {
    const earlier = (time: number | Date) => Number(time) - minutes * 60_000;
    await server.transaction(async () => {
      await Teams.update('teamA', ({ eventSteps = [] }) => {
        for (const { visit } of eventSteps) if (visit) visit.at = earlier(visit.at);
      });
      await Tracks.updateMany({ team: 'teamA' }, track => {
        track.createdAt = new Date(earlier(track.createdAt));
      });
    });
  };
  const report = (latitude: number, phone: string) =>
    callAs(server, player, trackUser, { ...at(latitude), phone }, 'teamA');
  const come = async (visit: Visit, eventId = 'spring') => {
    await callAs(server, player, handleEventTriggered, 'groupA', 'teamA', { eventId, visit });
    return named((await teamOf('teamA')).properties, 'points').value;
  };
  await report(52, 'first');
  expect(await come({ phone: 'first' })).toBe(1);
  await later();
  await report(52, 'second');
  expect(await come({ phone: 'second', wakes: 'second' })).toBe(1);
  // One phone walks away and comes back. The other was switched off at the place.
  await report(52.01, 'first');
  await later();
  await report(52, 'second again');
  expect(await come({ phone: 'second', stays: true, wakes: 'second again' })).toBe(2);
  // A teammate comes later, while the others are still there; then walks away and comes back.
  await later();
  await report(52, 'second again');
  const third = { phone: 'third', reportsAs: 'third' };
  expect(await come(third)).toBe(2);
  await later();
  expect(await come(third)).toBe(3);
  // Phones in pockets tell nothing of the way to the next place and back.
  await later();
  expect(await come(third, 'well')).toBe(13);
  expect(await come({ phone: 'second', wakes: 'second once more' })).toBe(14);
  // The phone is put away there in the evening, and taken out there again after lunch, or on the next day.
  for (const [hours, points] of [
    [4, 14],
    [15, 15],
  ] as const) {
    await report(52, `before ${hours} h`);
    await later(hours * 60);
    expect(await come({ phone: 'second', stays: true, wakes: `after ${hours} h` })).toBe(points);
  }
});
