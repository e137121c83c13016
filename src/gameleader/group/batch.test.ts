import { expect, test } from 'vitest';
import { type Batch, missingIn } from './batch.ts';

const full: Batch = { prefix: 'Fox ', amount: '3', teamSize: '4', pinCode: '1234', random: false, accessCode: false };

test.each<[change: Partial<Batch>, missing: string[]]>([
  [{}, []],
  [{ prefix: '', amount: '', teamSize: '' }, ['prefix', 'amount', 'teamSize']],
  [{ pinCode: '123' }, ['pinCode']],
  [{ pinCode: '12a4' }, ['pinCode']],
  [{ pinCode: '', random: true }, []],
])('a batch with %j lacks %j', (change, missing) => {
  expect(missingIn({ ...full, ...change })).toEqual(missing);
});
