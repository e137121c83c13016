import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { trigger } from '#model/content/sample-game.ts';
import type { TriggerCopy, TriggerSettings } from '#model/content/triggers.ts';
import {
  isInEffect,
  isSameDrawing,
  looksInactive,
  type MapTriggerRecord,
  mapTriggersOf,
  nextChange,
} from './map-triggers.ts';

const now = Date.UTC(2027, 0, 1);
beforeEach(() => void vi.useFakeTimers({ now }));
afterEach(() => void vi.useRealTimers());

const placed = (_id: string, settings: TriggerSettings = {}, more: Partial<TriggerCopy> = {}): TriggerCopy => ({
  ...trigger(_id, 'latlng', settings),
  latlng: { lat: 52, lng: 5 },
  ...more,
});
const inSeconds = (seconds: number) => ({ timestamp: new Date(now + seconds * 1000), duration: 60 });

test.each<[MapTriggerRecord['active'], number | undefined, { fires: boolean; looksInactive: boolean }]>([
  [true, undefined, { fires: true, looksInactive: false }],
  [false, undefined, { fires: false, looksInactive: true }],
  [undefined, undefined, { fires: true, looksInactive: true }],
  [true, 30, { fires: false, looksInactive: true }],
  [false, 30, { fires: true, looksInactive: false }],
  [true, 0.9, { fires: true, looksInactive: false }],
  [false, -30, { fires: false, looksInactive: true }],
])('a trigger set to %s, as of in %s s', (active, seconds, expected) => {
  const state = { active, activeTimeout: seconds === undefined ? undefined : inSeconds(seconds) };
  expect({ fires: isInEffect(state), looksInactive: looksInactive(state) }).toEqual(expected);
});

test('the map is looked at again just when the next change takes effect', () => {
  const triggers = mapTriggersOf({
    events: [30, 4.2, -5].map(seconds =>
      placed(`in ${seconds}`, { eventActive: true, eventActiveTimeout: inSeconds(seconds) }),
    ),
  });
  const firing = () => triggers.filter(isInEffect).map(({ _id }) => _id);
  const time = nextChange(triggers) ?? 0;
  vi.setSystemTime(time - 1);
  expect(firing()).toEqual(['in -5']);
  vi.setSystemTime(time);
  expect(firing()).toEqual(['in 4.2', 'in -5']);
  vi.setSystemTime(nextChange(triggers) ?? 0);
  expect(firing()).toHaveLength(3);
  expect(nextChange(triggers)).toBeUndefined();
});

test('the map holds placed triggers, with their own state before their settings', () => {
  const events = [
    trigger('code', 'qrcode'),
    trigger('nowhere', 'latlng'),
    placed('door', { eventActive: true, eventVisible: true, eventIconId: 'icon' }, { eventRadius: 30 }),
    { ...placed('gate', { eventActive: true }), active: false },
  ];
  expect(mapTriggersOf({ events })).toMatchObject([
    { _id: 'door', active: true, visible: true, eventIconId: 'icon', eventRadius: 30 },
    { _id: 'gate', active: false },
  ]);
});

test('what a placed copy showed can be read again there, and at no other copy', () => {
  const copies = [undefined, 'first', 'second'].map(placementId => placed('flag', {}, { placementId }));
  const stickySteps = [{ eventId: 'flag', placementId: 'second', step: 0 }];
  expect(mapTriggersOf({ events: copies, stickySteps }).map(({ hasSticky }) => hasSticky)).toEqual([
    false,
    false,
    true,
  ]);
});

test('the map is drawn anew for what the office corrects, and for nothing else of the team', () => {
  const list = (settings: TriggerSettings = {}, more: Partial<TriggerCopy> = {}) =>
    mapTriggersOf({ events: [placed('door', settings, more)] });
  expect(isSameDrawing(list(), list())).toBe(true);
  const corrected = [list({ eventVisible: true }), list({ eventIconId: 'new' }), list({}, { eventRadius: 50 }), []];
  expect(corrected.map(next => isSameDrawing(next, list()))).toEqual([false, false, false, false]);
});
