import { randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { reclaimSpace } from './reclaim-space.ts';
import { testServer } from './testing.ts';

const Pages = collection<Document & { text: string }>('test pages', { heavy: ['text'] });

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
    const [row] = await server.driver.query(`SELECT pg_database_size(current_database()) / 100000 AS size`);
    sizes.push(row?.size);
  }
  expect(sizes[3]).toBe(sizes[1]);
  await server.close();
});
