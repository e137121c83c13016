import { expect, test } from 'vitest';
import { checkCopiedAward, checkLimits, checkOptions, type Wanted } from './action-limits.ts';
import type { Action, ActionKind, ActionSettings, AwardRange } from './actions.ts';
import { action, trigger } from './sample-game.ts';

const other = (kind: ActionKind, settings: ActionSettings, targetEventId?: string) =>
  action('other', ['t', 0, null], kind, settings, { targetEventId });
const wanted = (actionType: ActionKind, genericProperties: ActionSettings, targetEventId?: string): Wanted => ({
  actionType,
  genericProperties,
  targetEventId,
  target: trigger('door', 'latlng'),
});
const group = { appliesTo: 'group' } as const;
const shown = [other('changelatlngvisible', group), other('changelatlngcompass', group)];
const award = (propertyAwardRange?: Partial<AwardRange>) =>
  wanted('askphoto', {
    manualCheck: true,
    manualCheckMode: 'propertyAward',
    propertyAwardProperty: 'coins',
    propertyAwardRange,
  });
const waits = [other('changelatlngactive', { timeout: 5 }, 'door')];

test.each<[string, Wanted, Action[], refusal?: string]>([
  ['an award from 0 to 10 in steps of 5', award({ min: 0, max: 10, step: 5 }), []],
  ['one up to 12', award({ min: 0, max: 12, step: 5 }), [], 'multiples of 5'],
  ['one without a span', award({ min: 10, max: 10, step: 5 }), [], 'lowest award'],
  ['one without a range', award(), [], 'a range for the points'],
  ['an overlay without its picture', wanted('changemapoverlay', { visible: true }), [], 'picture'],
  ['a hidden one', wanted('changemapoverlay', { visible: false }), []],
  ['a compass that points nowhere', wanted('changelatlngcompass', {}), [], 'compass'],
  [
    'a second sticky message',
    wanted('sendmessage', { sticky: true }),
    [other('sendmessage', { sticky: true })],
    'only one',
  ],
  ['a third of four places for the whole group', wanted('changelatlngvisible', group, 'door'), shown],
  ['a fifth', wanted('changelatlngvisible', group, 'door'), [...shown, ...shown], 'more than 2 GPS'],
  ['a third that changes all of a place', wanted('changelatlngactivevisible', group, 'door'), shown, 'more than 2 GPS'],
  ['the same for one team', wanted('changelatlngactivevisible', {}, 'door'), shown],
  ['four hours', wanted('changelatlngactive', { timeout: 14_400 }, 'door'), []],
  ['more', wanted('changeuserbuttonactive', { timeout: 14_401 }, 'door'), [], 'max 4 hours'],
  ['a second delay of one target', wanted('changelatlngactive', { timeout: 9 }, 'door'), waits, 'trigger (door)'],
  ['one of another', wanted('changelatlngactive', { timeout: 9 }, 'gate'), waits],
  ['a change of the same at once', wanted('changelatlngactive', {}, 'door'), waits],
])('%s', (_, one, others, refusal) => {
  const check = () => checkLimits('added', one, others);
  if (refusal) expect(check).toThrow(refusal);
  else check();
});

test('a change that stands among the most for the whole group can be saved again; no other one joins them', () => {
  const [change, others] = [wanted('changelatlngactivevisible', group, 'door'), shown];
  checkLimits('changed', { ...change, stored: other('changelatlngactivevisible', group) }, others);
  const joins = () => checkLimits('changed', { ...change, stored: other('changelatlngactivevisible', {}) }, others);
  expect(joins).toThrow('more than 2 GPS');
});

test('a choice needs two options that lead somewhere, unless it has none yet', () => {
  const whole = { targetEventId: 'wrong', key: { en: 'Left' } };
  checkOptions({});
  checkOptions({ options: [whole, {}, whole] });
  expect(() => checkOptions({ options: [whole, { key: { en: 'Right' } }] })).toThrow('at least 2 valid options');
});

test('copies name the step that their award range breaks, whether or not answers are checked', () => {
  checkCopiedAward({});
  expect(() => checkCopiedAward({ propertyAwardRange: { min: 0, max: 10, step: 3 } })).toThrow(
    'veelvoud van 3 (stappen)',
  );
  expect(() => checkCopiedAward({ propertyAwardRange: { min: 5, max: 5, step: 1 } })).toThrow('Min waarde is groter');
});
