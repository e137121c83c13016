import { expect, test, vi } from 'vitest';
import { trigger } from '#model/content/sample-game.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import { groundOf } from '#model/places/ground.ts';
import { Camera } from './camera.ts';
import { wayTo } from './compass.ts';
import { lacksPosition } from './map-notice.tsx';
import { MapState } from './map-state.ts';
import { nextPins } from './team-pins.ts';

const here = { lat: 52, lng: 5 };

test('the position button leads back to the team, and there to the other view', () => {
  const state = new MapState({ mapOrientation: 'compass' });
  const resetCenter = vi.fn();
  state.attach({ resetCenter } as never);
  const taps = [state.lookAround, state.tapPositionButton, state.tapPositionButton, state.tapPositionButton];
  const seen = taps.map(tap => {
    tap();
    return [state.positionTracking, state.mapCloseUp];
  });
  expect(seen).toEqual([
    [false, true],
    [true, true],
    [true, false],
    [true, true],
  ]);
  expect(resetCenter).toHaveBeenCalledOnce();
  state.startTestDragging();
  expect([state.testDragging, state.mapCloseUp]).toEqual([true, false]);
});

test('from afar the position button leads to the team, and from there to the game, with north on top', () => {
  const state = new MapState({ mapOrientation: 'compass' }, () => ({
    testMode: false,
    ground: { places: [here], lookout: here },
  }));
  state.locate({ lat: 40, lng: 5 });
  const { tapPositionButton: tap, lookAround: drag } = state;
  const seen = [tap, tap, tap, drag, tap].map(move => {
    move();
    return [state.followed?.lat, state.isAtTeam];
  });
  expect(seen).toEqual([
    [40, true],
    [52, false],
    [40, true],
    [40, false],
    [40, true],
  ]);
  // What the team places lies at the game all the time.
  expect([state.mapCloseUp, state.playsAt]).toEqual([false, here]);
});

test('a phone that lies still leaves the map at rest', () => {
  const state = new MapState(null);
  const places = [here, { ...here, lat: 52.000001 }, { ...here, lat: 52.00001 }].map((place, i) => {
    state.locate(place, 10 + i);
    return state.currentLocation?.lat;
  });
  expect(places).toEqual([52, 52, 52.00001]);
  state.locate(here, 80);
  expect(state.accuracy).toBe(80);
});

test('while a team is far from a game with places of its own, the map stays there; testers begin there by hand', () => {
  const home = { lat: 40, lng: 5 };
  const placed = (latlng: typeof here, eventPlacement: 'manual' | 'random_login' = 'manual') => ({
    ...trigger('t', 'latlng', { eventPlacement }),
    latlng,
  });
  const lookAt = (testMode: boolean, ...triggers: TriggerCopy[]) => {
    const ground = groundOf(triggers, here);
    const state = new MapState(null, () => ({ testMode, ground: ground && { ...ground, lookout: here } }));
    const seen = () => [state.followed?.lat, state.currentLocation?.lat];
    const find = (place: typeof here) => {
      state.locate(place);
      return seen();
    };
    return { state, seen, find };
  };
  const player = lookAt(false, placed(here));
  // The first position of a phone may be an old one.
  expect([player.seen(), player.find(home), player.find({ lat: 52.1, lng: 5 })]).toEqual([
    [undefined, undefined],
    [52, 40],
    [52.1, 52.1],
  ]);
  // On a long way between two places the map goes along.
  expect(player.find(home)).toEqual([40, 40]);
  const tester = lookAt(true, placed(here));
  expect([tester.seen(), tester.find(home), tester.find({ lat: 52.1, lng: 5 }), tester.find(home)]).toEqual([
    [52, 52],
    [52, 52],
    [52.1, 52.1],
    [52, 52],
  ]);
  tester.state.startTestDragging();
  expect([tester.seen(), tester.find({ lat: 45, lng: 5 })]).toEqual([
    [52, 52],
    [45, 45],
  ]);
  for (const game of [[], [placed(here), placed(here, 'random_login')]]) {
    expect(lookAt(true, ...game).find(home)).toEqual([40, 40]);
  }
});

test.each<[string, { lat: number; eventVisible?: boolean }[], lookout: number]>([
  ['at the Location’s middle where a place shows from there', [{ lat: 52.002 }, { lat: 53 }], 52],
  ['beside a place that stands right there', [{ lat: 52 }], 51.999],
  ['beside the nearest place where the Location was made in another town', [{ lat: 41 }, { lat: 40 }], 40.999],
  ['beside a place that players see', [{ lat: 52.002, eventVisible: false }, { lat: 52.01 }], 52.009],
  ['beside the nearest place where players see none', [{ lat: 52.01, eventVisible: false }], 52.009],
])('from afar a game is looked at %s', (_, places, lookout) => {
  const triggers = places.map(({ lat, eventVisible }) => ({
    ...trigger('t', 'latlng', { eventPlacement: 'manual', eventVisible }),
    latlng: { lat, lng: 5 },
  }));
  expect(groundOf(triggers, here)?.lookout.lat).toBeCloseTo(lookout, 6);
});

test('players hear that they took their position away until there is one again, and not when it is merely late', () => {
  const settings = { center: here, playerMode: true, isInstant: false, testMode: false };
  const state = new MapState(null);
  const lacks = (more = {}) => lacksPosition(state, { ...settings, ...more });
  expect([lacks(), lacks({ playerMode: false })]).toEqual([true, false]);
  state.locate(here, 10);
  state.loseLocation(false);
  expect(lacks()).toBe(false);
  state.loseLocation(true);
  expect([lacks(), lacks({ testMode: true }), lacks({ isInstant: true })]).toEqual([true, false, false]);
  state.locate(here, 10);
  expect(lacks()).toBe(false);
});

test('the map rests as well where the edge of the world keeps the team from its middle', () => {
  const state = new MapState(null);
  let end = () => {};
  const map = {
    on: (event: string, listener: () => void) => {
      if (event === 'moveend') end = listener;
      return { unsubscribe: () => {} };
    },
    isMoving: () => false,
    getCenter: () => ({ lat: 0, lng: 0 }),
    setCenter: vi.fn(() => end()),
  };
  const camera = new Camera(map as never, state);
  state.locate(here, 10);
  expect(map.setCenter).toHaveBeenCalledOnce();
  camera.stop();
});

test('the trembling of a hand turns nothing', () => {
  const state = new MapState(null);
  const bearings = [0.6, 9.4, 10.4, 10.6, 359, 1].map(heading => {
    state.point(heading);
    return state.bearing;
  });
  expect(bearings).toEqual([undefined, 9, 9, 11, 359, 1]);
});

test.each<[string, Parameters<typeof wayTo>, ReturnType<typeof wayTo>]>([
  // An arrow that isn't turned points to the upper right.
  ['north', [{ latLng: { lat: 52.001, lng: 5 } }, here], { distance: '111', turn: 315 }],
  [
    'north, for a phone that points east',
    [{ latLng: { lat: 52.001, lng: 5 } }, here, 90],
    { distance: '111', turn: 225 },
  ],
  ['south', [{ latLng: { lat: 51.999, lng: 5 } }, here], { distance: '111', turn: 135 }],
  [
    'south, to a place on the equator',
    [{ latLng: { lat: 0, lng: 5 } }, { lat: 0.001, lng: 5 }],
    { distance: '111', turn: 135 },
  ],
  ['nowhere, from a place that is not known', [{ latLng: here }, undefined], undefined],
])('the compass points %s', (_, args, way) => {
  expect(wayTo(...args)).toEqual(way);
});

test('other teams stay where they were last heard of, until they hide or nobody may be seen', () => {
  const team = (_id: string, latitude: number, invisible = false) => ({
    _id,
    teamName: _id,
    invisible,
    lastTrack: { coords: { latitude, longitude: 5 } },
  });
  let pins = nextPins({}, [team('a', 52), team('b', 52), team('c', 52, true)]);
  expect(Object.keys(pins)).toEqual(['a', 'b']);
  pins = nextPins(pins, [team('a', 53)]);
  expect([pins.a?.at.lat, pins.b?.at.lat]).toEqual([53, 52]);
  expect(Object.keys(nextPins(pins, [team('a', 53, true)]))).toEqual(['b']);
  expect(nextPins(pins, [])).toEqual({});
});
