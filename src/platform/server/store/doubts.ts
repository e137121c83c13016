import { serverNow } from '#platform/shared/clock.ts';
import { allCollections } from '#platform/shared/collection.ts';
import { eachAlone } from '../each-alone.ts';
import { job } from '../jobs.ts';
import { serverRunning } from '../running.ts';
import { serverPart } from '../server-parts.ts';
import { fillColumn } from './filling.ts';
import { layoutOf } from './schema.ts';
import { nameOfColumn, setRight } from './upkeep.ts';

// Sets right what an older release, to which somebody went back for a while, hasn't kept up.
serverPart({
  name: 'doubts',
  async start({ bus, driver, live }) {
    bus.hear('set right', () => live.renew());
    await driver.query(`DELETE FROM doubtful WHERE done IS NOT NULL AND since < now() - interval '1 day'`);
    // Another server of the older release may have run until now.
    if (!driver.embedded) await driver.query('UPDATE doubtful SET done = NULL');
    const [one] = await driver.query('SELECT FROM doubtful WHERE done IS NULL LIMIT 1');
    if (one) await settle.schedule('settle doubts', new Date(serverNow()), undefined);
  },
});

const settle = job(
  'settle doubts',
  async () => {
    const { driver, live, bus } = serverRunning().server;
    const columns = new Map(
      allCollections().flatMap(collection => {
        const layout = layoutOf(collection);
        return Array.from(layout.columns.keys(), path => [nameOfColumn(layout.name, path), { layout, path }] as const);
      }),
    );
    // Columns have a dot in their names. Those of large tables take long, and phones may wait for the others.
    const found = await driver.query(
      "SELECT name FROM doubtful WHERE done IS NULL ORDER BY strpos(name, '.') > 0, name",
    );
    await eachAlone(found, async row => {
      const name = row.name as string;
      const column = columns.get(name);
      const changed = column ? await fillColumn(driver, column) : 0;
      if (!column) await setRight(name);
      await driver.query('UPDATE doubtful SET done = now() WHERE name = $1', [name]);
      if (!changed) return;
      // Lists that are shown already lack what was found only now.
      void live.renew();
      await bus.tell('set right', null);
    });
  },
  { outside: 'database' },
);
