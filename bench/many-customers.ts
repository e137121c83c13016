import '#model/hooks.server.ts';
import { snapshotOf } from '#model/office/snapshots.ts';
import { GroupStats, Groups, Icons, Teams, Transactions } from '#model/registry.ts';
import { makeCustomer } from '#model/testing/world.server.ts';
import type { Server } from '#platform/server/server.ts';
import { layoutOf } from '#platform/server/store/schema.ts';
import { allCollections } from '#platform/shared/collection.ts';

/** A mark in the ids of all records of the copied customer, and nowhere else. */
const mark = 'x0y';
const day = 24 * 60 * 60;

const list = <T>(length: number, make: (i: number) => T): T[] => Array.from({ length }, (_, i) => make(i));

/** Makes a customer with the records of a few years: played groups, credits bought and used, and icons. */
async function makeExample(now: number): Promise<void> {
  const partition = `customer${mark}`;
  const owned = { _groupId: [partition, 'TrovelRoot'] };
  await makeCustomer(mark, partition);
  const group = await Groups.findOne(`group${mark}`);
  const team = await Teams.findOne(`team${mark}`);
  if (!group || !team) throw new Error('The example has gone.');
  await Icons.insertMany(
    list(10, i => ({ _id: `icon${i}${mark}`, url: `/files/icons/type${mark}/${i}.png`, gameTypeIds: [`type${mark}`] })),
  );
  await Transactions.insertMany(
    list(18, i => {
      const created = now - 20 * i * day;
      const teams = list(10, n => ({ teamId: `${n}of${i}${mark}`, teamName: `The travellers ${n}`, created }));
      const usage = { groupId: `played${i}${mark}`, groupName: `Outing ${i}`, teamCount: 10, teams };
      return {
        ...{ ...owned, _id: `credit${i}${mark}`, userId: `admin${mark}`, created, amount: 10 },
        ...(i % 9 ? { transactionType: 'usage', ...usage } : { transactionType: 'deposit', status: 'FREE' }),
      };
    }),
  );
  await GroupStats.insertMany(
    list(33, i => {
      const groupGameDate = now - (now % day) - 10 * i * day;
      const created = (groupGameDate + day / 2) * 1000;
      const properties = list(12, n => team.properties.map(one => ({ ...one, _id: `${one._id}${n}` }))).flat();
      const played = { ...team, properties, created, lastUpdated: created + 7_200_000 };
      const teams = list(10, n => ({ ...played, _id: `${n}of${i}${mark}`, teamName: `The travellers ${n}` }));
      const named = { _id: `played${i}${mark}`, groupName: `Outing ${i}`, groupGameDate };
      return { ...owned, _id: `snapshot${i}${mark}`, ...snapshotOf({ ...group, ...named }, teams, []) };
    }),
  );
}

/** Makes one customer, and copies it so many times by the database itself. */
export async function addCustomers(server: Server, count: number): Promise<void> {
  await server.transaction(() => makeExample(Math.floor(Date.now() / 1000)));
  for (const collection of allCollections()) {
    if (collection.options.unstored) continue;
    const { table, columns, heavy } = layoutOf(collection);
    const copied = [
      { column: '_id', type: 'text' },
      { column: 'doc', type: 'json' },
      ...heavy.map(({ column }) => ({ column, type: 'json' })),
      ...Array.from(columns.values(), ({ column, list }) => ({ column, type: list ? 'text[]' : 'text' })),
    ];
    await server.driver.query(
      `INSERT INTO ${table} (${copied.map(({ column }) => column).join(', ')})
      SELECT ${copied.map(({ column, type }) => `replace(${column}::text, '${mark}', 'c' || i || 'z')::${type}`).join(', ')}
      FROM ${table}, generate_series(1, ${count - 1}) AS i WHERE _id LIKE '%${mark}%'`,
    );
  }
  await server.driver.script('ANALYZE');
}
