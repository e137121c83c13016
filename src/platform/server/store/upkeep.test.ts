import { beforeEach, expect, test, vi } from 'vitest';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { eventually } from '#tests/support/eventually.ts';
import { stores } from '#tests/support/stores.ts';
import { testServer } from '../testing.ts';
import type { Driver } from './driver.ts';
import { keyFunctions, signOfList } from './keys.ts';
import { keepUp } from './upkeep.ts';

interface Post extends Document {
  to?: string;
  tags?: string[];
  box?: string;
}
const Posts = collection<Post>('test posts', { indexes: ['to', 'tags[]'], unique: ['box'] });
const setRight = vi.fn();
keepUp('test editions', setRight);
beforeEach(() => setRight.mockClear());

/** What an older release leaves that doesn't know these columns: a new row without them, and one with old values. */
const writtenByOlder = `
  INSERT INTO "test posts" (_id, doc) VALUES ('new', '{"_id":"new","to":"town","tags":["x"],"box":"2"}'),
    ('same', '{"_id":"same","to":"town","tags":["x"],"box":"1"}');
  UPDATE "test posts" SET doc = '{"_id":"old","to":"town","tags":["x"],"box":"1"}' WHERE _id = 'old'`;

const older: [name: string, starts: (driver: Driver) => Promise<void>][] = [
  ['that keeps no list', driver => driver.script(keyFunctions.replace(signOfList, ''))],
  ['that lists less', driver => driver.script(`COMMENT ON FUNCTION value_keys(json) IS 'test posts.box'`)],
];

test.each(stores.flatMap(store => older.map(([name, starts]) => ({ ...store, name, starts }))))(
  'on $store the next start sets right what an older release has written $name',
  async ({ open, starts }) => {
    const driver = await open();
    const { close } = driver;
    driver.close = async () => {};
    const first = await testServer({ driver });
    await first.run(() => Posts.insertMany([{ _id: 'old', to: 'village', tags: [], box: '1' }]));
    await first.close();
    const usual = await testServer({ driver });
    expect(await driver.query('SELECT name FROM doubtful')).toEqual([]);
    await usual.close();

    await starts(driver);
    await driver.script(writtenByOlder);
    const server = await testServer({ driver });
    await eventually(async () => {
      const found = () => Promise.all([Posts.count({ to: 'town' }), Posts.count({ tags: { has: 'x' } })]);
      expect(await server.run(found)).toEqual([3, 3]);
      expect(setRight).toHaveBeenCalledTimes(1);
      expect(await driver.query('SELECT name FROM doubtful WHERE done IS NULL')).toEqual([]);
    });
    // No large table holds it up.
    expect(await driver.query('SELECT name FROM doubtful ORDER BY done LIMIT 1')).toEqual([{ name: 'test editions' }]);
    driver.close = close;
    await server.close();
  },
);
