import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout } from 'node:timers/promises';
import { describe, expect, test } from 'vitest';
import { createNodeClient } from '#platform/client/client-node.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { temporaryFolder, testServer } from '#platform/server/testing.ts';
import { Counters, Rises, rise } from './support/counting.ts';
import { postgresProgram } from './support/postgres.ts';
import { freePort } from './support/server.ts';
import { freshDatabase } from './support/stores.ts';

const clients = 10;
const crashes = 20;

describe.concurrent.each([
  { store: 'the embedded store', place: async () => ({ DATA: temporaryFolder() }) },
  { store: 'PostgreSQL', place: async () => ({ DATABASE_URL: await freshDatabase() }) },
])('a server on $store that is killed again and again', ({ store, place }) => {
  test.skipIf(store === 'PostgreSQL' && !postgresProgram)(
    'keeps every acknowledged call once, and its clients go on by themselves',
    async () => {
      const env: { DATA?: string; DATABASE_URL?: string } = await place();
      const port = await freePort();
      const start = async (): Promise<ChildProcess> => {
        const server = fork(new URL('support/counting-server.ts', import.meta.url), {
          execArgv: ['--import', 'tsx'],
          env: { ...process.env, ...env, PORT: String(port) },
        });
        await once(server, 'message');
        return server;
      };

      let server = await start();
      let isOver = false;
      const phones = Array.from({ length: clients }, () => createNodeClient({ url: `http://127.0.0.1:${port}` }));
      const answered = phones.map(() => 0);
      const acknowledged = phones.map(async (phone, i) => {
        while (!isOver) {
          await phone.call(rise, `phone${i}`);
          answered[i] = (answered[i] ?? 0) + 1;
        }
      });
      const total = () => answered.reduce((sum, count) => sum + count, 0);

      for (let i = 0; i < crashes; i++) {
        const before = total();
        while (total() < before + clients) await setTimeout(1);
        await setTimeout((i * 7) % 30);
        server.kill('SIGKILL');
        await once(server, 'exit');
        server = await start();
        // Nobody has to help them, but waiting for their next tries each time would take minutes.
        if (i < crashes - 1) for (const phone of phones) phone.connection.reconnect();
      }
      isOver = true;
      await Promise.all(acknowledged);
      for (const phone of phones) phone.close();
      server.kill('SIGKILL');
      await once(server, 'exit');

      const driver = env.DATABASE_URL
        ? await openPostgres(env.DATABASE_URL)
        : await openEmbedded({ folder: env.DATA ?? '' });
      const after = await testServer({ driver });
      expect(await after.run(() => Counters.findOne('one'))).toMatchObject({ count: total() });
      expect(await Promise.all(answered.map((_, i) => after.run(() => Rises.count({ by: `phone${i}` }))))).toEqual(
        answered,
      );
      await after.close();
    },
    600_000,
  );
});
