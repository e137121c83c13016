import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { describe, expect, test } from 'vitest';
import { createNodeClient } from '#platform/client/client-node.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { callAs, temporaryFolder, testServer } from '#platform/server/testing.ts';
import { Counters, Rises, rise } from './support/counting.ts';
import { startCounting } from './support/counting-process.ts';
import { eventually } from './support/eventually.ts';
import { postgresProgram } from './support/postgres.ts';
import { copyAfterPowerCut, watchFlushes } from './support/power-cut.ts';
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
      const start = () => startCounting({ ...env, PORT: String(port) });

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
        // The phones come back by themselves, but to wait for their next tries each time would take minutes.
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

test('a power cut takes nothing from the embedded store that was answered, whatever else had reached the disk', async () => {
  await watchFlushes();
  const data = temporaryFolder();
  const folder = join(data, 'database');
  const server = await testServer({ driver: await openEmbedded({ folder }) });
  // No other user of the machine reads the database's folder.
  expect(statSync(folder).mode & 0o77).toBe(0);
  await server.run(() => Counters.insert({ _id: 'one', count: 0 }));
  let answered = 0;
  let isOver = false;
  const callers = Array.from({ length: clients }, async (_, i) => {
    while (!isOver) {
      await callAs(server, null, rise, `${i}`.repeat(1000));
      answered++;
    }
  });
  const isLog = (path: string) => path.includes('pg_wal');
  const cuts: { copy: string; atLeast: number }[] = [];
  for (let i = 0; i < 6; i++) {
    await setTimeout(100 + i);
    // A checkpoint writes all tables, which may then be on the disk before the log is.
    if (i % 2) void server.driver.query('CHECKPOINT');
    const copy = join(data, `copy${i}`);
    copyAfterPowerCut(folder, copy, i < 3 ? isLog : () => true);
    cuts.push({ copy, atLeast: answered });
  }
  isOver = true;
  await Promise.all(callers);
  await server.close();

  for (const { copy, atLeast } of cuts) {
    const after = await testServer({ driver: await openEmbedded({ folder: copy }) });
    const { count = 0 } = (await after.run(() => Counters.findOne('one'))) ?? {};
    expect(count).toBeGreaterThanOrEqual(atLeast);
    expect(await after.run(() => Rises.count({}))).toBe(count);
    await after.close();
  }
  expect(answered).toBeGreaterThan(clients);
});

test('a full disk ends the server with one line; started by `npm start` it is back when there is room, and after a fault, with all that was answered', async () => {
  const data = temporaryFolder();
  const full = join(data, 'full');
  const port = await freePort();
  const account = { username: 'operator', password: 'Rainy day 4' };
  const starter = spawn(process.execPath, ['scripts/start.mjs'], {
    env: {
      ...process.env,
      DATA: data,
      PORT: String(port),
      FULL_DISK: full,
      NODE_OPTIONS: `--import ${new URL('support/full-disk.mjs', import.meta.url).href}`,
      SETTINGS_JSON: JSON.stringify({ private: { FIRST_ACCOUNT: account } }),
    },
  });
  let output = '';
  for (const stream of [starter.stdout, starter.stderr]) stream.on('data', text => (output += text));
  const ready = () => output.split('Ready at').length - 1;
  await eventually(() => expect(ready()).toBe(1));

  const phone = createNodeClient({ url: `http://127.0.0.1:${port}` });
  await phone.loginWithPassword(account.username, account.password);
  await phone.logout();
  writeFileSync(full, '');
  const login = phone.loginWithPassword(account.username, account.password);
  await eventually(() => expect(output).toContain('starts again in 2 s'));
  expect(output).toMatch(/The database gave up.*No space left/);
  rmSync(full);
  await login;
  expect(ready()).toBe(2);
  writeFileSync(`${full}.fault`, '');
  await eventually(() => expect(ready()).toBe(3));
  expect(output).toMatch(/ends by a fault.*Nobody expected this.*starts again in 4 s/s);
  await phone.loginWithPassword(account.username, account.password);
  phone.close();

  starter.kill('SIGTERM');
  expect(await once(starter, 'exit')).toEqual([0, null]);
});
