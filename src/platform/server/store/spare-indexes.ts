import { serverNow } from '#platform/shared/clock.ts';
import { allCollections } from '#platform/shared/collection.ts';
import { job } from '../jobs.ts';
import { serverRunning } from '../running.ts';
import { serverPart } from '../server-parts.ts';
import type { Driver } from './driver.ts';
import { indexOf, layoutOf, quoted } from './schema.ts';

// An index that an older release has made, and that no collection asks for any more, leaves while games go on.
serverPart({
  name: 'spare indexes',
  async start({ driver }) {
    const isAny = (await spareIndexes(driver)).length > 0;
    if (isAny) await drop.schedule('drop spare indexes', new Date(serverNow()), undefined);
  },
});

async function spareIndexes(driver: Driver): Promise<string[]> {
  const spare = allCollections().flatMap(collection => {
    const { name, compared } = layoutOf(collection);
    return compared.map(path => indexOf(name, path));
  });
  const found = await driver.query(
    'SELECT indexname FROM pg_indexes WHERE schemaname = current_schema() AND indexname = ANY($1::text[])',
    [spare],
  );
  return found.map(({ indexname }) => indexname as string);
}

const drop = job(
  'drop spare indexes',
  async () => {
    const { driver } = serverRunning().server;
    for (const name of await spareIndexes(driver)) {
      await driver.query(`DROP INDEX CONCURRENTLY IF EXISTS ${quoted(name)}`);
    }
  },
  { outside: 'database' },
);
