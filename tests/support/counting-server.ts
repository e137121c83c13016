import { setTimeout } from 'node:timers/promises';
import { publication } from '#platform/server/publications.ts';
import { Server } from '#platform/server/server.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { Counters, counter, raise, riseSlowly } from './counting.ts';

// Serves the counter in a process of its own, which tests may kill.
publication(counter, {}, () => [Counters.query({}, { fields: 'all' })]);

riseSlowly.serve(async (_call, by) => {
  await raise(by);
  // The parent process may stop this one here, within the transaction.
  process.send?.('risen');
  await setTimeout(300);
});

const { DATABASE_URL, DATA = '', PORT } = process.env;
const driver = DATABASE_URL ? await openPostgres(DATABASE_URL) : await openEmbedded({ folder: DATA });
const server = await new Server({ driver }).start({ port: Number(PORT) });
await server.run(async () => {
  if (!(await Counters.findOne('one'))) await Counters.insert({ _id: 'one', count: 0 });
});
process.send?.('ready');
process.on('disconnect', () => process.exit());
