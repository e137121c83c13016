import { expect, test } from 'vitest';
import type { PropertyCopy } from '#model/content/properties.ts';
import type { AssignmentStatus, StepEntry } from '#model/play/progress.ts';
import { openInboxItems, seesRanking } from './open-things.ts';

test('what waits: open assignments, also to be read again, and unread messages', () => {
  const step = (status?: AssignmentStatus) =>
    ({ eventId: 'e', step: 0, userAction: status && { status } }) as StepEntry;
  const eventSteps = [step(), ...(['new', 'retry', 'sticky', 'pending', 'expired'] as const).map(step)];
  expect(openInboxItems({ eventSteps }, 2)).toBe(5);
  expect(openInboxItems({})).toBe(0);
});

test.each([
  [undefined, true, true],
  [undefined, false, false],
  [{ visible: false }, true, false],
  [{ visible: true }, false, true],
])('a team with the setting %o in a game with ranked properties (%s) sees the ranking: %s', (own, isRanked, sees) => {
  const property = { propertyShowHighscore: isRanked } as PropertyCopy;
  const game = { properties: [property] } as Parameters<typeof seesRanking>[1]['game'];
  expect(seesRanking({ showHighscores: own }, { game })).toBe(sees);
});
