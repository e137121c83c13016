import { expect, test } from 'vitest';
import { globals } from '#core/globals.ts';
import type { ActionSettings } from '../../content/actions.ts';
import type { Property, PropertyValue } from '../../content/properties.ts';
import { TestGame } from './test-game.ts';

const check = "<i class='fi-check icon-green icon-font-16'>";
const cross = "<i class='fi-x icon-red icon-font-16'>";

const gameWith = (more: Partial<Property>, actions: ConstructorParameters<typeof TestGame>[0][string]['actions']) => {
  const game = new TestGame({ door: { actions } }, { properties: [['it', more]] });
  game.fire('door');
  return game;
};

test.each<[Partial<Property>, ActionSettings, value: PropertyValue, told: string]>([
  [{}, { operator: 'sum', value: 3 }, 9, 'it now: 9'],
  [{}, { operator: 'dif', value: 3 }, 3, 'it now: 3'],
  [{}, { operator: 'product', value: 3 }, 18, 'it now: 18'],
  [{}, { operator: 'divide', value: 3 }, 2, 'it now: 2'],
  [{}, { operator: 'assignValue', value: '12' }, 12, 'it now: 12'],
  [{}, { operator: 'divide', value: 0 }, 6, 'it now: 6'],
  [{ genericProperties: { propertyDefault: 1.1 } }, { operator: 'sum', value: 2.2 }, 3.3, 'it now: 3.3'],
  [{}, { operator: 'sum', value: 'many' }, 6, 'it now: 6'],
  [{ propertyType: 'boolean' }, { operator: 'sum', value: 'true' }, true, `it now: ${check}`],
  [{ propertyType: 'boolean' }, { value: false }, false, `it now: ${cross}`],
  [{ propertyType: 'string' }, { operator: 'sum', value: 'tail' }, 'tail', 'it now: tail'],
  [{ propertyType: 'string' }, { value: '7*3*9' }, '7*3*9', 'it now: 7&#42;3&#42;9'],
  [{ genericProperties: { propertyDefault: 33.333333333333 } }, { operator: 'product', value: 3 }, 100, 'it now: 100'],
  [{ propertyAppliesTo: 'game' }, { operator: 'sum', value: 3 }, 9, 'it now: 9'],
])('a property %j changed by %j is %j', (more, settings, value, told) => {
  const game = gameWith({ genericProperties: { propertyDefault: 6 }, ...more }, [['changeproperty', settings, 'it']]);
  expect([game.value('it'), game.told(), game.standing('door')]).toEqual([value, [told], 'done']);
});

const { VALIDATION_FAILED, CODE_ERROR, NO_MORE_ACTIONS } = globals;

test.each<[Partial<Property>, ActionSettings, code: number, told: string[]]>([
  [{}, { operator: 'equalTo', value: 5 }, NO_MORE_ACTIONS, []],
  [{}, { operator: 'equalTo', value: '5.0' }, VALIDATION_FAILED, ['it must be 5.0']],
  [{}, { operator: 'notEqualTo', value: 5 }, VALIDATION_FAILED, ['it must not be 5']],
  [{}, { operator: 'greaterThan', value: 5 }, VALIDATION_FAILED, ['it must be more than 5']],
  [{}, { operator: 'smallerThan', value: 'six' }, VALIDATION_FAILED, ['it must be less than six']],
  [{}, { value: 5 }, CODE_ERROR, []],
  [{ propertyType: 'boolean' }, { operator: 'equalTo', value: true }, VALIDATION_FAILED, [`it must be ${check}`]],
  [{}, { operator: 'equalTo', value: 6, errorMessage: { en: 'Not yet' } }, VALIDATION_FAILED, ['Not yet']],
  [{}, { operator: 'equalTo', value: 6, errorMessageSetting: 'hidden' }, VALIDATION_FAILED, []],
])('a property %j checked with %j gives %j', (more, settings, code, told) => {
  const propertyDefault = more.propertyType === 'boolean' ? false : 5;
  const game = gameWith({ genericProperties: { propertyDefault }, ...more }, [['checkproperty', settings, 'it']]);
  expect(game.told()).toEqual(told);
  expect(game.fire('door')).toMatchObject({ code });
});

test('a change of a property that the team lacks stops the chain', () => {
  const game = gameWith({}, [['changeproperty', { value: 1 }, 'lost']]);
  expect(game.fire('door')).toMatchObject({ success: false, code: CODE_ERROR });
});

test.each<[ActionSettings, own: number, theirs: number, told: [string[], string[]]]>([
  [{ operator: 'sum', value: 5 }, 20, 25, [['it now: 25 (+5) for *B*'], ['it now: 25 (+5 by *A*)']]],
  [
    { operator: 'dif', value: 5, swap: true },
    25,
    15,
    [['it now: 15 (-5) for *B* <br>\n        it now: 25 (+5) for *A*'], ['it now: 15 (-5 by *A*)']],
  ],
  [
    { operator: 'sum', value: 'x', swap: true },
    20,
    20,
    [['it now: 20 (+x) for *B* <br>\n        it now: 20 (-x) for *A*'], ['it now: 20 (+x by *A*)']],
  ],
])('a team that takes with %j', (settings, own, theirs, told) => {
  const game = gameWith({ genericProperties: { propertyDefault: 20 } }, [
    ['takeproperty', { ...settings, silent: true }, 'it'],
  ]);
  game.answer('door', { teamId: 'b' });
  expect([game.value('it', 'a'), game.value('it', 'b')]).toEqual([own, theirs]);
  expect([game.told('a'), game.told('b')]).toEqual(told);
});

test('a value that all share is one for every team', () => {
  const game = new TestGame({
    door: {
      actions: [
        ['changeproperty', { operator: 'sum', value: 1 }, 'shared'],
        ['takeproperty', { operator: 'sum', value: 5, swap: true }, 'shared'],
      ],
    },
  });
  game.fire('door', 'a');
  game.fire('door', 'b');
  expect(game.value('shared')).toBe(2);
  game.answer('door', { teamId: 'b' });
  expect([game.standing('door'), game.value('shared')]).toEqual(['done', 2]);
});
