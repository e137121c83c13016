import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Position } from '#core/geometry.ts';
import { globals } from '#core/globals.ts';
import { providePublicSettings } from '#platform/shared/settings.ts';
import { isAccurateEnough } from '#ui/map/accuracy.ts';
import type { MapTriggerRecord } from './map-triggers.ts';
import { Tracker } from './tracker.ts';
import { TriggerAreas } from './trigger-areas.ts';

const now = Date.UTC(2027, 0, 1);
beforeEach(() => void vi.useFakeTimers({ now }));
afterEach(() => void vi.useRealTimers());

const centre = { lat: 52, lng: 5 };
const record = (_id: string, more: Partial<MapTriggerRecord> = {}): MapTriggerRecord => ({
  _id,
  latlng: centre,
  active: true,
  eventIconId: 'icon',
  hasSticky: false,
  ...more,
});
const north = (metres: number) => ({ latitude: centre.lat + metres / 111_195, longitude: centre.lng, accuracy: 5 });

function walk(...triggers: MapTriggerRecord[]) {
  const seen = {
    fired: [] as string[],
    shown: [] as Position[],
    reports: [] as number[],
    isConnected: true,
    refuses: false,
  };
  const tracker = new Tracker({
    show: place => seen.shown.push(place),
    atEventIds: undefined,
    lastEventIds: [],
    lastPositionAt: now,
    isConnected: () => seen.isConnected,
    reportInterval: () => globals.TRACK_WAIT_FOR,
    report: async () => {
      seen.reports.push(Date.now() - now);
      if (seen.refuses) throw new Error('refused');
    },
    visit: (key, { stays, wakes }) => seen.fired.push(`${key}${stays ? ' again' : ''}${wakes ? ' after a rest' : ''}`),
  });
  tracker.areas.set(triggers);
  const fires = (metres: number) => {
    tracker.handle(north(metres));
    return seen.fired.splice(0);
  };
  return { tracker, seen, fires };
}

test('a trigger without a radius fires 20 m away from it, not 24', () => {
  expect(walk(record('door')).fires(24)).toEqual([]);
  expect(walk(record('door')).fires(20)).toEqual(['door']);
});

test('a place at the date line counts from both its sides', () => {
  const areas = new TriggerAreas();
  const at = (lng: number) => record(`${lng}`, { latlng: { lat: -16.8, lng } });
  areas.set([at(179.9999), at(-179.9999), at(179)]);
  for (const lng of [179.9999, -179.9999]) {
    expect(areas.around({ lat: -16.8, lng })).toEqual(['179.9999', '-179.9999']);
  }
});

test('a trigger fires when a team enters it, and again when the team comes back', () => {
  // The first area reaches to 48 m, the second one from 44 m to 89 m.
  const second = record('b', { latlng: { lat: 52.0006, lng: 5 } });
  const { fires, tracker } = walk(record('a', { eventRadius: 30 }), second, record('none', { eventIconId: undefined }));
  const walkTo = (metres: number) => {
    vi.advanceTimersByTime(30_000);
    return fires(metres);
  };
  expect([0, 10, 46, 60, 46, 200, 46].map(walkTo)).toEqual([['a'], [], ['b'], [], ['a'], [], ['a', 'b']]);
  // At the edge of an area positions go out and in.
  expect([60, 46].map(fires)).toEqual([[], ['a again']]);
  // The player reads a message that has opened there. Whoever reads for long may have been anywhere.
  for (const [seconds, fired] of [
    [50, 'a again'],
    [70, 'a after a rest'],
  ] as const) {
    fires(60);
    tracker.forgetPlace();
    vi.advanceTimersByTime(seconds * 1000);
    expect(fires(40)).toEqual([fired]);
  }
  fires(46);
  // The player looked at another page: for a place that counts at each visit, this is none.
  tracker.forgetPlace();
  expect(fires(46)).toEqual(['a again', 'b again']);
});

test('a phone that was taken out says so until it is sure of its place', () => {
  const { fires, tracker } = walk(record('a'), record('b', { latlng: { lat: 52.001, lng: 5 } }));
  vi.advanceTimersByTime(90_000);
  tracker.handle({ ...north(60), accuracy: 80 });
  expect([fires(0), fires(60), fires(111)]).toEqual([['a after a rest'], [], ['b']]);
  // At the phone's own last place, only a long rest leaves doubts.
  const wakes = (minutes: number) => {
    vi.advanceTimersByTime(minutes * 60_000);
    tracker.forgetPlace();
    return fires(111);
  };
  expect([5, 11].map(wakes)).toEqual([['b again'], ['b again after a rest']]);
});

test('a change in time counts from its moment on, also where nobody sees the trigger', () => {
  const activeTimeout = { timestamp: new Date(now + 30_000), duration: 30 };
  const { fires } = walk(record('opens', { activeTimeout }), record('closes', { active: false, activeTimeout }));
  expect(fires(0)).toEqual(['closes']);
  vi.advanceTimersByTime(29_000);
  expect(fires(0)).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(fires(0)).toEqual(['opens']);
  expect([fires(200), fires(0)]).toEqual([[], ['opens again']]);
});

test('a device that lies still is asked for its position once when a trigger opens there, and never while it tells it', () => {
  const activeTimeout = { timestamp: new Date(now + 30_000), duration: 30 };
  const { fires, tracker } = walk(record('a'), record('opens', { activeTimeout }));
  const after = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    return tracker.isAtNewTrigger();
  };
  expect([fires(0), after(28), after(2), fires(0), after(10)]).toEqual([['a'], false, true, ['opens'], false]);
  tracker.forgetPlace();
  expect(after(10)).toBe(false);
});

test('the copies of a trigger that teams placed fire under their own keys', () => {
  expect(walk(record('flag', { placementId: 'first' })).fires(0)).toEqual(['flag---first']);
});

test('the server hears of a position at most once a second, and of none late', async () => {
  const { tracker, seen } = walk();
  const steps: [wait: number, change?: Partial<typeof seen>][] = [
    [0],
    [400],
    [600],
    [1],
    [2000, { isConnected: false }],
    [100, { isConnected: true }],
    [1001, { refuses: true }],
    [200, { refuses: false }],
    [300],
  ];
  for (const [wait, change] of steps) {
    await vi.advanceTimersByTimeAsync(wait);
    Object.assign(seen, change);
    tracker.handle(north(0));
    await vi.advanceTimersByTimeAsync(0);
  }
  expect(seen.reports).toEqual([0, 1001, 3101, 4102, 4302]);
});

test('a phone that does not know its place is neither shown nor reported, and has left every trigger', () => {
  const { tracker, seen } = walk(record('door'));
  tracker.handle(north(0));
  vi.advanceTimersByTime(5000);
  tracker.handle({ latitude: 52, longitude: 0, accuracy: 5 });
  expect([seen.shown.length, seen.reports, tracker.surroundings.atEventIds]).toEqual([1, [0], undefined]);
});

test('a position counts when it is accurate enough', () => {
  expect([149, 150, undefined].map(accuracy => isAccurateEnough({ accuracy }))).toEqual([true, false, false]);
  providePublicSettings(() => ({ DEBUG: true }));
  expect(isAccurateEnough({ accuracy: 150 })).toBe(true);
  providePublicSettings(() => ({}));
});
