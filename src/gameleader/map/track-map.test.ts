import { expect, test } from 'vitest';
import { trigger } from '#model/content/sample-game.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import type { Team } from '#model/play/teams.ts';
import type { Track } from '#model/play/tracks.ts';
import { isAtGame, mapEventsOf, standingOf, startOf, trackedTeams } from './map-records.ts';
import { TrackMapState } from './track-map-state.ts';

const [town, here, there] = [1, 2, 3].map(lat => ({ lat, lng: 5 })) as [Latlng, Latlng, Latlng];
type Latlng = { lat: number; lng: number };

type Step = (state: TrackMapState) => void;
const choose: Step = state => state.selectTeam('foxes');
const track: Step = state => state.toggleOwnPosition();
const drag: Step = state => state.dragMap();
const find: Step = state => {
  state.locate(here);
  state.settle(true);
};
const move: Step = state => state.toggleMoving();

const at = (lat: number, eventPlacement?: 'random_login') => ({
  ...trigger('mill', 'latlng', { eventPlacement }),
  latlng: { lat, lng: 5 },
});

test.each<[what: string, steps: Step[], follows: TrackMapState['follows'], centre: Latlng, team?: string]>([
  ['it begins', [], 'centre', town],
  ['a team is chosen', [track, choose], 'team', town, 'foxes'],
  ['all teams are chosen', [choose, state => state.showGroup()], 'centre', town],
  ['the map is dragged', [choose, drag], undefined, town, 'foxes'],
  ['the centre is wanted back', [choose, drag, state => state.followCentre()], 'centre', town, 'foxes'],
  ['the own position is followed', [choose, track], 'own position', town, 'foxes'],
  ['it is no longer followed', [track, track], undefined, town],
  ['the first own position comes', [choose, track, find], 'centre', here, 'foxes'],
  ['a later one comes', [find, choose, state => state.locate(there)], 'team', here, 'foxes'],
  [
    'the game leader is far away',
    [track, state => state.locate(here), state => state.settle(false)],
    'own position',
    town,
  ],
  [
    'the first teams come far from the game leader',
    [find, choose, state => state.settle(false)],
    'team',
    town,
    'foxes',
  ],
  ['the first own position comes while triggers can be moved', [move, find], undefined, here],
  ['the centre is moved', [drag, state => state.moveCentre(there)], undefined, there],
])('what the map follows when %s', (_what, steps, follows, centre, team) => {
  const state = new TrackMapState(town);
  for (const step of steps) step(state);
  expect([state.follows, state.centerLatLng, state.displayEventsForTeam]).toEqual([follows, centre, team]);
});

test.each<[what: string, isThere: boolean, triggers: TriggerCopy[], teams: number[]]>([
  ['near one of its places', true, [at(9), at(1.1)], []],
  ['far from them, though near the teams', false, [at(9)], [1, 1]],
  ['near most teams of a game whose places are random', true, [at(9, 'random_login')], [1, 1.1, 9]],
  ['far from them', false, [at(1, 'random_login')], [9, 9, 1]],
  ['anywhere before such a game has begun', true, [at(9, 'random_login')], []],
])('who stands %s is at the game: %s', (_what, isThere, triggers, teams) => {
  const tracked = teams.map(lat => ({ team: {} as Team, at: { lat, lng: 5 } }));
  expect(isAtGame(town, triggers, tracked)).toBe(isThere);
});

test.each<[what: string, triggers: TriggerCopy[], lat: number, innerHeight?: number]>([
  ['its middle', [at(1.003), at(9)], 1],
  ['a place that a low page wouldn’t show from its middle', [at(1.003), at(9)], 1.002, 600],
  ['a place, where none is near its middle', [at(9), at(5)], 4.999],
  ['its middle, around which places come at random', [at(9), at(9, 'random_login')], 1],
])('the map of a game begins at %s', (_what, events, lat, innerHeight = 800) => {
  const start = startOf({ gameCenterLatLng: town, events }, { innerWidth: 1280, innerHeight });
  expect(start.lat).toBeCloseTo(lat, 6);
});

test('the details of a trigger close when another team is looked at', () => {
  const state = new TrackMapState(town);
  state.selectEvent({ _id: 'mill' });
  state.selectTeam('owls');
  expect(state.selectedEvent).toBeUndefined();
});

test('the map draws triggers that have a place and a picture', () => {
  const placed = { ...trigger('mill', 'latlng', { eventIconId: 'icon' }), latlng: town };
  const events = [
    placed,
    { ...placed, latlng: undefined },
    { ...placed, eventType: 'qrcode' as const },
    { ...placed, genericProperties: {} },
  ];
  expect(mapEventsOf(events)).toMatchObject([{ _id: 'mill', latlng: town, eventIconId: 'icon' }]);
});

test.each([
  [true, true, 'shown active visible'],
  [false, true, 'shown visible'],
  [true, false, 'shown active'],
  [false, false, ''],
  [undefined, undefined, 'shown'],
])('a trigger that is active: %s and visible: %s', (eventActive, eventVisible, looks) => {
  const { isShown, isActive, isVisible } = standingOf({ eventActive, eventVisible });
  expect([isShown && 'shown', isActive && 'active', isVisible && 'visible'].filter(Boolean).join(' ')).toBe(looks);
});

test('a team stands where any of its phones was last; one that was nowhere is not on the map', () => {
  const teams = [{ _id: 'foxes' }, { _id: 'owls' }] as Team[];
  const track = (createdAt: number, latitude: number) =>
    ({ team: 'foxes', createdAt: new Date(createdAt), coords: { latitude, longitude: 5 } }) as Track;
  const tracked = trackedTeams(teams, [track(1, 1), track(3, 3), track(2, 2)]);
  expect(tracked).toEqual([{ team: teams[0], at: there }]);
});
