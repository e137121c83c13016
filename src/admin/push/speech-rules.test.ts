/*
 * Checks the speaking times, the lookup of voices, the pause after a request and the written
 * moment, against an offer of one regular and one ultra voice.
 */
import { expect, test } from 'vitest';
import type { VoiceList } from '#model/speech/speech-operations.ts';
import { blockedUntil, detailed, localMoment, minutesToSpeak, type Voices } from './speech-rules.ts';

const daan = { value: 'daan', label: 'Daan', lang: 'nl', ultra: false };
const amy = { value: 'amy', label: 'Amy', lang: 'en', ultra: true };
const list: VoiceList = { nl: { label: 'nl', voices: [daan] }, en: { label: 'en', voices: [amy] } };

// In the first row two Locations give 2 regular and 2 slow texts: 10 * 2 + 30 * 2 = 80 and 20 * 2
// + 150 * 2 = 340. In the other rows 'en' counts as regular: it has no voice, a bare id, or an id
// that is not in the list.
test.each<[locations: number, voices: Voices, minutes: number[]]>([
  [2, { nl: daan, en: amy }, [80, 340]],
  [3, { nl: daan }, [60, 120]],
  [1, { nl: daan, en: 'amy' }, [20, 40]],
  [1, { nl: daan, en: { value: 'gone', ultra: true } }, [20, 40]],
])('speaking two languages at %d Locations takes its time, longer with fine voices', (locations, voices, minutes) => {
  expect(minutesToSpeak(locations, ['nl', 'en'], voices, list)).toEqual(minutes);
});

test('a voice that is no longer offered is none', () => {
  expect(detailed({ nl: 'daan', en: 'gone', de: 'vicki' }, list, ['nl', 'en', 'de'])).toEqual({ nl: daan });
});

test('after a request there is a pause', () => {
  const last = { lastPush: 1000, blockForMinutes: 60 };
  // 60 minutes are 3600 seconds, so the pause ends at 4,600,000 ms; that very moment is free
  // again.
  const end = (1000 + 3600) * 1000;
  expect([undefined, last].map(one => blockedUntil(one, end - 1))).toEqual([undefined, end]);
  expect(blockedUntil(last, end)).toBeUndefined();
  expect(localMoment(Date.UTC(2027, 11, 31, 18, 5))).toBe('31-12-2027 18:05:00');
});
