import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { newPartition } from './partition-ids.server.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await server.run(() => Users.insert({ username: 'older', group: 'Kayak' }));
});
afterAll(() => server.close());

test('a partition says whose it is, and nobody gets one that somebody else had', async () => {
  const names = ['Café Brücke b.v.', 'café brücke BV', 'Kayak', 'trovel root', '漕艇', '漕艇'];
  const partitions = [];
  for (const name of names) partitions.push(await server.run(() => newPartition(name)));
  expect(partitions).toEqual(['CafeBruckeBV', 'CafeBruckeBV2', 'Kayak2', 'TrovelRoot2', 'Customer', 'Customer2']);
  const atOnce = await Promise.all([1, 2, 3].map(() => server.run(() => newPartition('Rafting'))));
  expect(new Set(atOnce).size).toBe(3);
});
