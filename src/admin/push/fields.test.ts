import { expect, test } from 'vitest';
import { pushedKinds } from '#model/office/worker-jobs.ts';
import { fieldNames } from '#model/push/pushable-fields.ts';
import { attributesOf, getFields } from './fields.ts';

test.each(pushedKinds)(
  'each field of the %s can be chosen, and the first choice is what Locations have not of their own',
  kind => {
    expect(attributesOf(kind, ['all']).sort()).toEqual(fieldNames(kind).sort());
    const chosenAtFirst = getFields(kind, true).map(({ value }) => value);
    expect(attributesOf(kind, chosenAtFirst).sort()).toEqual(fieldNames(kind, true).sort());
  },
);
