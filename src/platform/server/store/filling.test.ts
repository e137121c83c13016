/*
 * Runs three servers in turn on one database: the first stores 300 documents, a script then drops
 * two index columns, and the later servers must count correctly before and after these are filled.
 * Each step builds on the state that the one before left.
 */
import { expect, test } from 'vitest';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { eventually } from '#tests/support/eventually.ts';
import { stores } from '#tests/support/stores.ts';
import { testServer } from '../testing.ts';
import { layoutOf } from './schema.ts';

const Parcels = collection<Document & { to?: string; tags?: string[]; weight?: number }>('test parcels', {
  indexes: ['to', 'tags[]'],
  compared: ['weight'],
});

test.each(stores)(
  'on $store a new index finds everything at once, and its column is filled while others write; a spare one leaves',
  async ({ open }) => {
    const driver = await open();
    const { close } = driver;
    // The servers share this driver, so closing it does nothing until the last one has the real
    // `close` back.
    driver.close = async () => {};
    const before = await testServer({ driver });
    await before.run(async () => {
      await Parcels.insertMany(
        Array.from({ length: 300 }, (_, i) => ({ _id: `p${i}`, to: `town${i % 3}`, tags: ['x'] })),
      );
    });
    await before.close();
    // The table as an older version left it.
    await driver.script(`ALTER TABLE "test parcels" DROP COLUMN k_to, DROP COLUMN k_tags;
      CREATE INDEX "test parcels_weight" ON "test parcels" (k_weight)`);

    const broken = await testServer({ driver });
    const { unfilled } = layoutOf(Parcels);
    expect([...unfilled]).toEqual(['to', 'tags']);
    const found = () => Promise.all([Parcels.count({ to: 'town1' }), Parcels.count({ tags: { has: 'x' } })]);
    // Of 0 to 299, the 100 numbers 1, 4 up to 298 give town1.
    expect(await broken.run(found)).toEqual([100, 300]);
    await broken.close();

    driver.close = close;
    const server = await testServer({ driver });
    await server.run(() => Parcels.update('p0', parcel => Object.assign(parcel, { to: 'town1' })));
    if (!driver.embedded) {
      // An older server knows nothing of the column.
      await driver.query(`UPDATE "test parcels" SET doc = '{"_id":"p3","to":"town1"}' WHERE _id = 'p3'`);
    }
    // `noteUnfilled` clears and refills this same set, so the reference taken earlier stays
    // current.
    await eventually(() => expect(unfilled.size).toBe(0));
    // `p0` makes 101. The direct statement adds `p3` for 102, and its new document has no tags,
    // which leaves 299.
    expect(await server.run(found)).toEqual(driver.embedded ? [101, 300] : [102, 299]);
    // Counts were right without the column too, so this checks its values themselves.
    expect(await driver.query('SELECT _id FROM "test parcels" WHERE k_to IS NULL')).toEqual([]);
    const spare = `SELECT indexname FROM pg_indexes WHERE indexname = 'test parcels_weight'`;
    await eventually(async () => expect(await driver.query(spare)).toEqual([]));
    await server.close();
  },
);
