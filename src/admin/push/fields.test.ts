import { expect, test } from 'vitest';
import { fieldNames } from '#model/push/pushable-fields.ts';
import { pushedKinds } from '#model/push/worker-jobs.ts';
import { attributesOf, getFields, pickedOf } from './fields.ts';

test.each(pushedKinds)(
  'each field of the %s can be chosen, and the first choice is what Locations have not of their own',
  kind => {
    expect(attributesOf(kind, ['all']).sort()).toEqual(fieldNames(kind).sort());
    const chosenAtFirst = getFields(kind, true).map(({ value }) => value);
    expect(attributesOf(kind, chosenAtFirst).sort()).toEqual(fieldNames(kind, true).sort());
  },
);

test('an option that is taken out of the proposal makes no picked ones of the others', () => {
  const proposed = ['icon', 'radius', 'tries'];
  const fewer = pickedOf(['icon', 'tries'], proposed);
  expect(fewer).toEqual([]);
  expect(pickedOf(['icon', 'tries', 'texts'], ['icon', 'tries'], fewer)).toEqual(['texts']);
  expect(pickedOf(['icon', 'texts'], ['icon', 'tries', 'texts'], ['texts'])).toEqual(['texts']);
  expect(pickedOf(['all'], proposed)).toEqual(['all']);
});
