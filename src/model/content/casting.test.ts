import { expect, test } from 'vitest';
import { castActionSettings, castPropertySettings, startingValue } from './casting.ts';
import type { PropertyType, PropertyValue } from './properties.ts';
import { property } from './sample-game.ts';

test.each<[PropertyType, PropertyValue | null | undefined, stored: unknown, starts: PropertyValue]>([
  ['number', '0', 0, 0],
  ['number', '+5', 5, 5],
  ['number', '', '', 0],
  ['number', undefined, undefined, 0],
  ['boolean', 'false', false, false],
  ['boolean', 'true', true, true],
  ['boolean', null, null, false],
  ['string', '007', '007', '007'],
  ['string', undefined, undefined, ''],
])('a %s property with the default %o', (propertyType, propertyDefault, stored, starts) => {
  const genericProperties = castPropertySettings({ propertyDefault }, propertyType);
  expect(genericProperties.propertyDefault).toBe(stored);
  expect(startingValue(property('p', { propertyType, genericProperties }))).toBe(starts);
});

test('the value of an action takes the type of its property, or switches on and off', () => {
  const checked = { actionType: 'checkproperty', propertyType: 'number' } as const;
  expect(castActionSettings({ value: '+5', title: {} }, checked)).toEqual({ value: 5, title: {} });
  expect(castActionSettings({ value: 'false' }, { actionType: 'changeuserbuttonactive' })).toEqual({ value: false });
  expect(castActionSettings({ title: {} }, checked)).toEqual({ title: {} });
  expect(() => castActionSettings({ value: 'many' }, checked)).toThrow('"many" is not a number');
});
