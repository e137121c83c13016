/*
 * Checks how property values become a record and which typed numbers are refused. The cases go
 * through `valuesOf` first, as the form does, and then through `recordOf` or `errorsOf`.
 */
import { expect, test } from 'vitest';
import { property } from '#model/content/sample-game.ts';
import { errorsOf, type PropertyValues, recordOf, valuesOf } from './property-values.ts';

// Each row gives what the author changes on a new property and the part of the record that must
// follow from it. Fields not named in the row are not compared.
test.each<[string, Partial<PropertyValues>, object]>([
  ['a number', { propertyDefault: '-3' }, { propertyType: 'number', genericProperties: { propertyDefault: '-3' } }],
  [
    'yes or no, with the answer that showed first',
    { propertyType: 'boolean' },
    { propertyType: 'boolean', genericProperties: { propertyDefault: 'false' } },
  ],
  ['a column of the ranking', { propertyShowHighscore: true }, { propertyShowHighscore: true }],
  [
    'kept for the whole game, which has no place in the ranking',
    { propertyShowHighscore: true, propertyAppliesTo: 'game' },
    { propertyShowHighscore: false },
  ],
])('a save of a property that is %s sends what players get', (_what, typed, sent) => {
  expect(recordOf({ ...valuesOf(undefined), ...typed }, ['en'], undefined)).toMatchObject(sent);
});

// The field is missing on such a record, and saving it unchanged must give true, not false.
test('a save leaves it to older properties to tell players of their changes', () => {
  const older = { ...property('score'), propertyAlert: undefined };
  expect(recordOf(valuesOf(older), ['en'], undefined).propertyAlert).toBe(true);
});

// A leading sign is accepted, while a fraction, trailing letters and an empty value are refused.
test.each([
  ['+12', []],
  ['1.5', ['propertyDefault']],
  ['12a', ['propertyDefault']],
  ['', ['propertyDefault']],
])('a number that starts with "%s" is wrong in %o', (propertyDefault, wrong) => {
  const errors = errorsOf({ ...valuesOf(property('score')), propertyDefault }, 'en');
  // Counts only fields with an actual error, since a key may be present with an empty one.
  expect(Object.entries(errors).flatMap(([field, error]) => (error ? [field] : []))).toEqual(wrong);
});
