import { expect, test } from 'vitest';
import { TrovelRoot } from '#model/partitions.ts';
import { inOrder } from './office-users.ts';

test('the operator’s staff come first, the others by name', () => {
  const users = [
    { _id: 'c', username: 'Cleo', group: 'tours' },
    { _id: 'z', username: 'Zoe', group: TrovelRoot },
    { _id: 'a', username: 'adam', group: 'walks' },
    { _id: 'b', username: 'Ben', group: TrovelRoot },
  ];
  expect(inOrder(users).map(({ _id }) => _id)).toEqual(['b', 'z', 'a', 'c']);
});
