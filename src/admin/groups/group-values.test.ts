/*
 * Checks how the values of the group form relate to what is sent and stored, in both directions,
 * and where the limits for warnings, batches and days lie. Two small factories make a complete
 * Location and Group, so that a case names only the settings it is about. The functions are called
 * directly on plain objects, without a form or a server. Only the last case depends on the time,
 * and it sets its own clock.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { GameTypeSettings } from '#model/content/game-types.ts';
import { requestOver } from '#model/places/group-request.ts';
import type { Group } from '#model/places/groups.ts';
import type { Location } from '#model/places/locations.ts';
import {
  batchProblem,
  dayProblem,
  exceedsCredits,
  groupRequestOf,
  groupValuesOf,
  isLarge,
  newGroupValues,
  requestBefore,
  type TeamMaking,
} from './group-values.ts';

/**
 * The route of the Location, which a group without one of its own is expected to show.
 */
const route = { title: 'walk.gpx', url: 'walk.gpx' };
/**
 * The empty Dutch name has a purpose: a request made from this Location must leave it out and send
 * only { en: 'Park' }.
 */
const location = (genericProperties: GameTypeSettings = {}): Location => ({
  _id: 'park',
  gameTypeId: 'tour',
  gameTypeVersion: 1,
  gameName: { en: 'Park', nl: '' },
  gameDescription: { en: 'Green' },
  gameLanguages: ['en', 'nl'],
  gameGPX: route,
  gameBillingTag: 'tag',
  genericProperties,
  properties: [],
  events: [],
  actions: [],
  user: 'customer',
  created: 0,
  lastUpdated: 0,
});
/**
 * Settings come last and so replace the defaults. The day is stored in seconds, hence the
 * division, and month 4 is May, as Date.UTC counts from 0. The game in the group has both a
 * billing tag of its own, 'tag', and 'inherited' from its type; a later case expects the first to
 * win.
 */
const group = (settings: Partial<Group> = {}): Group => ({
  _id: 'foxes',
  groupName: 'Foxes',
  groupGameDate: Date.UTC(2027, 4, 1) / 1000,
  groupLanguages: ['en'],
  game: location({ gameTypeBillingTag: 'inherited' }),
  groupAccessCode: 'CODE',
  groupGameCode: 'CODE',
  created: 0,
  lastUpdated: 0,
  ...settings,
});
/**
 * Holds no group, so a request made with it is one for a new group.
 */
const place = { gameId: 'park' };

test('a new group starts from its Location', () => {
  const values = { ...newGroupValues(location()), groupName: 'Foxes', groupGameDate: '2027-05-01' };
  // Compares the whole request, so an unexpected extra value fails as well. The day changes its
  // notation on the way, from 2027-05-01 to 01-05-2027.
  expect(groupRequestOf({ ...values, groupTeamCount: 4 }, place)).toEqual({
    gameId: 'park',
    groupName: 'Foxes',
    groupTeamCount: 4,
    groupGameDate: '01-05-2027',
    groupLanguages: ['en', 'nl'],
    groupFields: [],
    groupIsTest: false,
    groupIsReview: false,
    groupIsInstant: false,
    groupGPX: route,
    groupMakeTeamsMode: 'teams',
    groupMainMode: false,
    groupValidity: 'until',
    enforceTeamCount: false,
    gameName: { en: 'Park' },
    gameDescription: { en: 'Green' },
    groupBillingTag: 'tag',
  });
});

// One choice in the form is stored as two settings. 'main' also has the mode 'teams', so only
// groupMainMode tells it apart when the group is read back.
test.each<[TeamMaking, object]>([
  ['individual', { groupMakeTeamsMode: 'individual', groupMainMode: false }],
  ['main', { groupMakeTeamsMode: 'teams', groupMainMode: true }],
])('teams are made in the way that was chosen: %s', (teamMaking, stored) => {
  const sent = groupRequestOf({ ...newGroupValues(location()), teamMaking }, place);
  expect(sent).toMatchObject(stored);
  expect(groupValuesOf(group(stored), location()).teamMaking).toBe(teamMaking);
});

// The Location mails its teams, so the form shows 'email' although the group stores no questions.
// The team count is the one thing changed after that, yet the merged request must hold the address
// too: a value that the form filled in by itself may not get lost as unchanged.
test('a save asks teams for the address that the form shows, also where the group had none to ask for', () => {
  const stored = group({ groupFields: [] });
  const values = groupValuesOf(stored, location({ gameTypeSendEndEmail: true }));
  const sent = { ...groupRequestOf(values, { ...place, group: stored }), groupTeamCount: 4 };
  const before = requestBefore(values, stored, 'park');
  expect(requestOver({ ...sent, before }, stored)).toMatchObject({ groupFields: ['email'], groupTeamCount: 4 });
});

// First a group without a route or billing tag, which falls back on its game, then one whose own
// values take precedence.
test('a stored group shows what it has, or else what its copy of the Location has', () => {
  const other = { title: 'run.gpx', url: 'run.gpx' };
  expect(groupValuesOf(group(), location())).toMatchObject({
    groupGameDate: '2027-05-01',
    groupGPX: route,
    groupBillingTag: 'tag',
  });
  expect(groupValuesOf(group({ groupGPX: other, groupBillingTag: 'own' }), location())).toMatchObject({
    groupGPX: other,
    groupBillingTag: 'own',
  });
});

const mails = { gameTypeSendEndEmail: true };
// With mails on, 'email' is put before the stored 'phone'. Scores that go to a 'fixed' receiver
// add no question, even though the mail itself is on.
test.each<[game: GameTypeSettings, stored: Group['groupFields'], asked: string[]]>([
  [{}, ['phone'], ['phone']],
  [mails, ['phone'], ['email', 'phone']],
  [{ ...mails, gameTypeSendScoresTo: 'fixed' }, [], []],
])('a game that mails its teams asks them for an address, and takes no other question away', (game, stored, asked) => {
  expect(groupValuesOf(group({ groupFields: stored }), location(game)).groupFields).toEqual(asked);
  // A new group has no stored questions to keep, so only the address remains of the expected list:
  // ['email', 'phone'] becomes ['email'].
  expect(newGroupValues(location(game)).groupFields).toEqual(asked.filter(field => field === 'email'));
});

// Ticking only the review must also send groupIsTest as true. One contact field is enough to
// switch the instant start off, though it is still ticked in the values.
test('a review is a test, and a group that gives contact data can’t start at once', () => {
  const values = { ...newGroupValues(location()), groupIsReview: true, groupIsInstant: true };
  expect(groupRequestOf(values, place)).toMatchObject({ groupIsTest: true, groupIsInstant: true });
  expect(groupRequestOf({ ...values, groupFields: ['phone'] }, place).groupIsInstant).toBe(false);
});

test('warnings come with too many teams', () => {
  // The warning starts above 25 teams. The cast lets in the empty string that a cleared number
  // field holds, which must not count as large.
  expect([25, 26, ''].map(count => isLarge({ groupTeamCount: count as number }))).toEqual([false, true, false]);
  const five = { groupTeamCount: 5, groupIsTest: false };
  const customer = { useCredits: true, credits: 3 };
  // Five teams against three credits give a warning. A test group, a customer who doesn't use
  // credits, and exactly five credits for five teams give none.
  expect(exceedsCredits(five, customer)).toBe(true);
  expect(exceedsCredits({ ...five, groupIsTest: true }, customer)).toBe(false);
  expect(exceedsCredits(five, { credits: 3 })).toBe(false);
  expect(exceedsCredits(five, { useCredits: true, credits: 5 })).toBe(false);
});

// Walks along the edges: 2 to 25 groups are accepted, with a first number from 0 to 10,000,000.
// The pattern matches a part of the message, which shows that the right field is blamed; NaN
// stands for a count that isn't a number.
test.each<[count: number, startAt: number, problem: RegExp | undefined]>([
  [1, 1, /count/],
  [2, 0, undefined],
  [25, 10_000_000, undefined],
  [26, 1, /count/],
  [Number.NaN, 1, /count/],
  [2, 10_000_001, /Start at/],
  [2, -1, /Start at/],
])('a batch of %d from %d', (count, startAt, problem) => {
  const found = batchProblem({ groupIsTest: false, groupIsReview: false }, count, startAt);
  if (problem) expect(found).toMatch(problem);
  else expect(found).toBeUndefined();
});

test('a day that is over here is refused for a new game, not for one that still plays elsewhere', () => {
  // Only Date is faked, so other timers run as usual. At nine in the morning UTC it is 2 May
  // everywhere from UTC-9 to UTC+14, so the outcome doesn't hang on the zone of the machine within
  // that range. The clock is restored even if an expectation fails.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2027, 4, 2, 9) });
  onTestFinished(() => void vi.useRealTimers());
  // No day and yesterday are both refused for a new game, while today is still fine.
  const problems = ['', '2027-05-01', '2027-05-02'].map(typed => dayProblem(typed, ''));
  expect(problems).toEqual([expect.any(String), expect.any(String), undefined]);
  expect(dayProblem('2027-05-01', '2027-05-01')).toBeUndefined();
});
