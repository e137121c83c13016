import { expect, test } from 'vitest';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { stores } from '#tests/support/stores.ts';
import { memoryDatabase, testServer } from '../testing.ts';
import { copyRecords } from './copy-records.ts';

interface Crate extends Document {
  tags: string[];
  made: Date;
  load?: { note: string | null };
}
const Crates = collection<Crate>('test crates', { indexes: ['tags[]'], heavy: ['load'] });

const crates: Crate[] = Array.from({ length: 250 }, (_, i) => ({
  _id: `crate${i}`,
  tags: i % 2 ? ['"big", {red}', 'NULL'] : [],
  made: new Date(i),
  ...(i % 3 && { load: { note: i % 5 ? `two\nlines \\ 'é' ${i}` : null } }),
}));

test.each(stores)('a growing installation goes on in $store with all of its records', async ({ open }) => {
  const from = await memoryDatabase();
  const { close } = from;
  from.close = async () => {};
  const before = await testServer({ driver: from });
  await before.run(() => Crates.insertMany(crates));
  await before.close();
  await from.script('CREATE TABLE forgotten AS SELECT 1 AS one');

  const to = await open();
  const { copied, left } = await copyRecords(from, to);
  expect(copied).toBeGreaterThan(crates.length);
  expect([...left]).toEqual([['forgotten', 1]]);
  await expect(copyRecords(from, to)).rejects.toMatchObject({ code: 'not-empty' });
  await close();

  const server = await testServer({ driver: to });
  await server.run(async () => {
    expect((await Crates.find({})).toSorted((a, b) => a.made.getTime() - b.made.getTime())).toEqual(crates);
    expect(await Crates.count({ tags: { has: 'NULL' } })).toBe(125);
    // A document that changes after the copy gets a newer version than all that were copied.
    await Crates.update('crate0', crate => Object.assign(crate, { tags: ['new'] }));
  });
  const [newest] = await to.query('SELECT _id FROM "test crates" ORDER BY version DESC LIMIT 1');
  expect(newest?._id).toBe('crate0');
  await server.close();
});
