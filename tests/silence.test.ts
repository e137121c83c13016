/*
 * Puts the store into trouble while clients call, and checks that a call takes effect once, or not
 * at all if it is refused. `raise` adds a row and lifts the counter in one transaction, so
 * `counted` shows a lost call, a repeated one or half of one as numbers that don't fit. The first
 * test fills the disk of an embedded database by replacing `fs.writeSync`; the others need
 * PostgreSQL and run side by side, each with a fresh database. Where lines must go silent,
 * `networkTo` sits between server and database.
 */
import { once } from 'node:events';
import fs, { mkdirSync } from 'node:fs';
import { connect, createServer, type Socket } from 'node:net';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { Client } from 'pg';
import { describe, expect, test, vi } from 'vitest';
import { createNodeClient } from '#platform/client/client-node.ts';
import { silenceLog } from '#platform/server/log.ts';
import type { Server } from '#platform/server/server.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { Transaction } from '#platform/server/store/transaction.ts';
import { temporaryFolder, testServer } from '#platform/server/testing.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import { Counters, Rises, raise, rise, riseSlowly } from './support/counting.ts';
import { startCounting } from './support/counting-process.ts';
import { postgresProgram } from './support/postgres.ts';
import { freePort, startServer } from './support/server.ts';
import { freshDatabase } from './support/stores.ts';

// Transactions stand still here so that their effect on others can be seen.
Transaction.mayIdle = true;

/**
 * The work has already begun when it gets here, as its promise is the argument; the clock starts a
 * moment later. Work that fails rejects here too.
 */
const seconds = async (work: Promise<unknown>) => {
  const start = Date.now();
  await work;
  return (Date.now() - start) / 1000;
};

const start = async (url: string): Promise<Server> => {
  const server = await testServer({ driver: await openPostgres(url), data: temporaryFolder() });
  await server.run(async () => {
    // Two servers may share one database, as in the test with the frozen one, so the counter is
    // only created where it is missing.
    if (!(await Counters.findOne('one'))) await Counters.insert({ _id: 'one', count: 0 });
  });
  return server;
};

const counted = (server: Server) => server.run(() => Promise.all([Counters.findOne('one'), Rises.count({})]));

/** A network to a database, whose lines can go silent without a word to either side; new ones work after a while. */
function networkTo(url: string) {
  const folder = temporaryFolder();
  mkdirSync(folder);
  // The `host` parameter of the URL names a folder with a Unix socket. PostgreSQL clients look
  // there for `.s.PGSQL.` and the port, so a socket of that name in another folder can take the
  // database's place.
  const real = new URL(url).searchParams.get('host') ?? '';
  const lines: Socket[] = [];
  let silentUntil = 0;
  const network = createServer(near => {
    // During the silence a new connection is accepted but never read, so the caller gets neither
    // an answer nor a refusal. It stays dead afterwards as well; only connections made later get
    // through. The empty handler keeps a socket error from ending the test process.
    if (Date.now() < silentUntil) return near.pause().on('error', () => {});
    const far = connect(join(real, '.s.PGSQL.5432'));
    near.pipe(far).pipe(near);
    // `pipe` passes on the end of a stream but not its errors, so each side has to take the other
    // down.
    near.on('error', () => far.destroy());
    far.on('error', () => near.destroy());
    lines.push(near, far);
  }).listen(join(folder, '.s.PGSQL.5432'));
  return {
    url: url.replace(real, folder),
    silence(ms = 0) {
      // With 0 milliseconds just the present lines fall silent, and new ones work at once.
      silentUntil = Date.now() + ms;
      // Without pipes and paused, the sockets stay open but carry nothing, so neither side sees a
      // close. `splice` empties the list, so that a later silence touches only newer lines.
      for (const line of lines.splice(0)) line.unpipe().pause();
    },
    close: () => network.close(),
  };
}

/** Runs statements outside the database that they concern. */
async function administer(url: string, ...statements: string[]): Promise<void> {
  // The statements go through the `postgres` database, because `setReadOnly` ends all sessions of
  // the test database and would otherwise cut off its own.
  const client = new Client({ connectionString: url.replace(/test\d+\?/, 'postgres?') });
  await client.connect();
  for (const sql of statements) await client.query(sql);
  await client.end();
}

const tooLong = serverOperation('too long', [], answers<void>());
// The rise comes first so that there is something to undo: the test expects count 0 and no rows
// after the refusal.
tooLong.serve(async () => {
  await raise('nobody');
  await setTimeout(7000);
});

test('an embedded database without space for its tables refuses nothing, tells it once, and goes on when there is room', async () => {
  let isFull = false;
  // Kept before the spy replaces it, since the replacement still has to do the real writing.
  const { writeSync } = fs;
  const page = Buffer.alloc(8192);
  vi.spyOn(fs, 'writeSync').mockImplementation(((...args: [number, Uint8Array, number, number, number]) => {
    const [, bytes, from, length] = args;
    // Tables grow by empty pages, for which a full disk has no room.
    const grows = isFull && page.equals(Buffer.from(bytes.buffer, bytes.byteOffset + from, length));
    if (grows) throw Object.assign(new Error('full'), { code: 'ENOSPC' });
    return writeSync(...args);
  }) as typeof writeSync);
  const server = await testServer({ driver: await openEmbedded({ folder: join(temporaryFolder(), 'database') }) });
  await server.run(() => Counters.insert({ _id: 'one', count: 0 }));
  const phone = createNodeClient({ url: server.url });
  silenceLog(false);
  const told = vi.spyOn(console, 'log').mockImplementation(() => {});
  isFull = true;
  let answered = 0;
  const calls = Array.from({ length: 20 }, async (_, i) => {
    // The texts have 1000 characters for 0 to 9 and 2000 for 10 to 19, together 30,000. Pages of
    // 8192 bytes fill up quickly with that, so the tables must grow while the disk is full.
    await phone.call(rise, `${i}`.repeat(1000));
    answered++;
  });
  await setTimeout(1000);
  // Some calls must still be waiting here, or the full disk would not have been felt at all.
  expect(answered).toBeLessThan(20);
  isFull = false;
  await Promise.all(calls);
  silenceLog();
  // Twenty calls meet the same trouble, yet one line about it is allowed. The line about the
  // recovery is left out of the comparison.
  const lines = told.mock.calls.flat().filter(line => !line.endsWith('The database works again'));
  expect(lines).toEqual([expect.stringContaining('The database fails for the moment')]);
  expect(await counted(server)).toEqual([{ _id: 'one', count: 20 }, 20]);
  phone.close();
  await server.close();
});

describe.skipIf(!postgresProgram)('where PostgreSQL is shared', { concurrent: true }, () => {
  test('a server that freezes within a transaction holds up the others for seconds alone, and repeats it when it is back', async () => {
    const url = await freshDatabase();
    const port = await freePort();
    const frozen = await startCounting({ DATABASE_URL: url, PORT: String(port) });
    const server = await start(url);
    const phones = [`http://127.0.0.1:${port}`, server.url].map(at => createNodeClient({ url: at }));
    const slow = phones[0]?.call(riseSlowly, 'frozen');
    // `startCounting` has already used up the message `ready`, so the next one is `risen`, sent
    // from within the transaction after its rise. The listener is in place before the call can get
    // that far.
    await once(frozen, 'message');
    // SIGSTOP halts the process without closing its connections, so the database still sees an
    // open transaction that holds the counter's row. The other server's rise needs that same row.
    frozen.kill('SIGSTOP');
    expect(await seconds(phones[1]?.call(rise, 'other') as Promise<unknown>)).toBeLessThan(10);
    frozen.kill('SIGCONT');
    await slow;
    expect(await counted(server)).toEqual([{ _id: 'one', count: 2 }, 2]);
    for (const phone of phones) phone.close();
    frozen.kill('SIGKILL');
    await server.close();
  });

  test('a network that goes silent between server and database is noticed, and what was asked is done once', async () => {
    const url = await freshDatabase();
    const network = networkTo(url);
    const server = await start(network.url);
    // There are more phones than lines to the database.
    const phones = Array.from({ length: 10 }, () => createNodeClient({ url: server.url }));
    await phones[0]?.call(rise, 'before');
    // Lines in use fall silent, and for ten seconds new ones do too, so connecting again at once
    // doesn't help. One rise before and ten during the silence make 11.
    network.silence(10_000);
    const calls = phones.map((phone, i) => phone.call(rise, `silent ${i}`));
    expect(await seconds(Promise.all([...calls, fetch(`${server.url}/health`)]))).toBeLessThan(25);
    expect(await counted(server)).toEqual([{ _id: 'one', count: 11 }, 11]);
    for (const phone of phones) phone.close();
    await server.close();
    network.close();
  });

  test('a server ends soon when it is asked to, although its database says nothing', async () => {
    const network = networkTo(await freshDatabase());
    const server = await startServer({ env: { DATABASE_URL: network.url } });
    network.silence();
    expect(await seconds(server.stop())).toBeLessThan(10);
    network.close();
  });

  test('a database that only reads for a while refuses nothing', async () => {
    const url = await freshDatabase();
    const server = await start(url);
    const phone = createNodeClient({ url: server.url });
    await phone.call(rise, 'before');
    const name = new URL(url).pathname.slice(1);
    // A default set on a database applies to new sessions only. The present ones are therefore
    // ended, so that the server has to connect again and meets the new value.
    const setReadOnly = (value: string) =>
      administer(
        url,
        `ALTER DATABASE ${name} SET default_transaction_read_only = ${value}`,
        `SELECT pg_terminate_backend(pid) FROM pg_stat_activity WHERE datname = '${name}'`,
      );
    await setReadOnly('on');
    // Not awaited yet: the call has to outlast the read-only second. A refusal would reject it and
    // fail the test.
    const waiting = phone.call(rise, 'meanwhile');
    await setTimeout(1000);
    await setReadOnly('off');
    await waiting;
    expect(await counted(server)).toEqual([{ _id: 'one', count: 2 }, 2]);
    phone.close();
    await server.close();
  });

  test('a call that computes for too long within its transaction is told so, and changes nothing', async () => {
    const server = await start(await freshDatabase());
    const phone = createNodeClient({ url: server.url });
    await expect(phone.call(tooLong)).rejects.toThrow('too long');
    expect(await counted(server)).toEqual([{ _id: 'one', count: 0 }, 0]);
    phone.close();
    await server.close();
  });
});
