/*
 * Runs lists of changes against a test server and reads one icon's url after them, as a change
 * leaves one more letter there whenever it goes through.
 */
import { expect, test } from 'vitest';
import { testServer } from '#platform/server/testing.ts';
import { Icons } from './office/icons.ts';
import { makeStoredChanges } from './stored-changes.server.ts';
import './all.server.ts';

test('stored documents are changed once in a database, and as a whole or not at all', async () => {
  const server = await testServer();
  const _id = await server.run(() => Icons.insert({ url: 'a' }));
  const longer = () =>
    Icons.updateMany({}, icon => {
      icon.url += 'b';
    });
  const breaks = async () => {
    await longer();
    throw new Error('broken');
  };
  const run = (changes: Parameters<typeof makeStoredChanges>[0]) => server.run(() => makeStoredChanges(changes));
  await run({ longer });
  await expect(run({ longer, breaks })).rejects.toThrow('broken');
  expect((await server.run(() => Icons.findOne(_id)))?.url).toBe('ab');
  // The name "breaks" was rolled back together with its letter, so it still counts as not made and
  // runs here, while "longer" is skipped.
  await run({ longer, breaks: longer });
  expect((await server.run(() => Icons.findOne(_id)))?.url).toBe('abb');
  await server.close();
});
