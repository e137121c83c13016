/*
 * Runs the clean-up of the embedded database against a real test server and measures what comes of
 * it. Two tests write, change and remove rows in rounds and compare the size of the database
 * between rounds. The last one reads the plan of a prepared statement before and after the tables
 * are analysed anew.
 */
import { randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { planAnew, reclaimMuch, reclaimSpace } from './reclaim-space.ts';
import { testServer } from './testing.ts';

const Pages = collection<Document & { text: string }>('test pages', { heavy: ['text'] });

/**
 * Random bytes hardly compress, so each text really takes about 930 kB.
 */
const longText = () => randomBytes(700_000).toString('base64');

test('the embedded database uses the space of what was changed and removed again', async () => {
  const server = await testServer();
  const sizes: unknown[] = [];
  for (let night = 0; night < 4; night++) {
    await server.run(async () => {
      const ids = await Pages.insertMany(
        Array.from({ length: 200 }, () => ({ text: randomBytes(5000).toString('hex') })),
      );
      for (const id of ids) await Pages.update(id, page => Object.assign(page, { text: page.text + night }));
      await Pages.remove({});
      await reclaimSpace();
    });
    // Whole-number division drops small differences in size.
    const [row] = await server.driver.query(`SELECT pg_database_size(current_database()) / 100000 AS size`);
    sizes.push(row?.size);
  }
  // The first night may still grow the files; from the second on, freed space has to suffice.
  expect(sizes[3]).toBe(sizes[1]);
  await server.close();
});

test('a long record that is saved again and again takes no more space each time, also by day', async () => {
  const server = await testServer();
  const sizes: number[] = [];
  await server.run(async () => {
    const id = await Pages.insert({ text: '' });
    for (let minute = 0; minute < 3; minute++) {
      for (let i = 0; i < 40; i++) await Pages.update(id, page => Object.assign(page, { text: longText() }));
      // The table is chosen by its counts of dead rows, which the database otherwise writes down
      // with a delay.
      await server.driver.query('SELECT pg_stat_force_next_flush()');
      await reclaimMuch(server);
      const [row] = await server.driver.query(`SELECT pg_database_size(current_database()) AS size`);
      sizes.push(Number(row?.size));
    }
  });
  // Two further rounds write some 75 MB, so space that isn't used again would show.
  expect((sizes[2] ?? 0) - (sizes[0] ?? 0)).toBeLessThan(10_000_000);
  await server.close();
});

test('documents are found by index on the day after a quiet night, too', async () => {
  const server = await testServer();
  const fill = (count: number) => Pages.insertMany(Array.from({ length: count }, () => ({ text: '' })));
  const plan = async () => {
    const lines = await server.driver.query(`EXPLAIN EXECUTE "by id" ('x')`);
    return lines.map(line => line['QUERY PLAN']).join('\n');
  };
  await server.run(async () => {
    await fill(3);
    await reclaimSpace();
    await server.driver.script(`PREPARE "by id" AS SELECT version FROM "test pages" WHERE _id = $1`);
    // After five runs PostgreSQL may settle on one general plan and keep it; nine go past that.
    for (let i = 0; i < 9; i++) await server.driver.script(`EXECUTE "by id" ('x')`);
    await fill(5000);
    // The plan still rests on the three rows counted before.
    expect(await plan()).toContain('Seq Scan');
    await planAnew();
    expect(await plan()).toContain('Index Scan');
  });
  await server.close();
});
