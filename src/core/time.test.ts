import { expect, test } from 'vitest';
import { getSendEndEmailText } from './end-email-text.ts';
import { i18n } from './i18n/i18n.ts';
import { secondsToHMSString, secondsToString, toMinutesAndSecondsTimeString } from './time.ts';

test.each([
  [9.9, '9'],
  [10, '10'],
  [59, '59'],
  [61, '1:01'],
  [599, '9:59'],
  [600, '10:00'],
  [3599, '59:59'],
  [3600, '1:00:00'],
  [35_999, '9:59:59'],
  [36_000, '10:00:00'],
  [90_061, '01:01:01'],
])('%d seconds count down from %s', (seconds, text) => {
  expect(secondsToHMSString(seconds)).toBe(text);
});

test.each([
  [20, '20 seconds'],
  [45, '45 seconds'],
  [60, '1 minute'],
  [90, '1,5 minute'],
  [150, '2 minutes'],
  [3600, '60 minutes'],
])('a limit of %d seconds is "%s"', (seconds, text) => {
  expect(secondsToString(seconds, 'en')).toBe(text);
});

test('a time past the hour is told in minutes and seconds', () => {
  const hour = Date.UTC(2024, 1, 1, 10);
  expect(toMinutesAndSecondsTimeString(hour + 125_000, 'en')).toBe('2 minutes and 5 seconds');
  expect(toMinutesAndSecondsTimeString(hour + 61_000, 'en')).toBe('1 minute and 1 seconds');
  expect(toMinutesAndSecondsTimeString(new Date(hour + 40_000), 'en')).toBe('40 seconds');
});

test.each([
  [{}, 'email_what_all'],
  [{ gameTypeSendPhotos: 'none', gameTypeSendScores: 'none' }, 'email_what_scores'],
  [{ gameTypeSendPhotos: 'all', gameTypeSendScores: 'none' }, 'email_what_photos'],
] as const)('a mail with the settings %j says what it brings', (settings, what) => {
  expect(getSendEndEmailText('endgame_mail_subject', settings, 'en')).toContain(i18n.__(what, {}, 'en'));
});
