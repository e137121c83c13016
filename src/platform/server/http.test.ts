/*
 * Exercises `route`, the health answer and `serveClient` over real HTTP, with `fetch` against
 * listening servers. The test routes and the account listener are registered while the module
 * loads, because the server adds the collected routes to Fastify once, when its part starts; a
 * route declared after `testServer` has run would not be found. The first group shares one server
 * and its database, so users inserted by one test remain for those after it. The other tests build
 * and close a server of their own.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { brotliCompressSync } from 'node:zlib';
import Fastify from 'fastify';
import { Client } from 'pg';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { Failure } from '#platform/shared/failures.ts';
import { Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import { postgresProgram } from '#tests/support/postgres.ts';
import { freshDatabase } from '#tests/support/stores.ts';
import { startLogin } from './accounts/logins.ts';
import { onAccountChange } from './accounts/own-accounts.ts';
import { serveClient } from './client-files.ts';
import { route } from './http.ts';
import { currentPartition } from './partitions-and-locks.ts';
import type { Server } from './server.ts';
import { openPostgres } from './store/driver-postgres.ts';
import { testServer } from './testing.ts';

route('GET', '/test/hello/:name', async ({ params, query, user }) => {
  const body = `${params.name} ${query.token} ${(await user())?.username}`;
  return { type: 'text/plain', body, fileName: 'Grüße "1".txt' };
});
route('GET', '/test/refused', () => {
  throw new Failure(403, 'Not <here>');
});
route('GET', '/test/fault', () => {
  throw new Error('inner matter');
});
route('GET', '/test/long', () => ({
  type: 'text/plain',
  body: (async function* () {
    yield 'a';
    // Runs while the answer is already being sent: both values depend on `boundSteps` putting each
    // step back into the request's binding. A stranger's partition is null, so the parts join to
    // "a0 null".
    yield `${await Users.count()} ${currentPartition()}`;
  })(),
}));
route('GET', '/test/broken', () => ({
  type: 'text/plain',
  body: (async function* () {
    yield 'a';
    throw new Error('half way');
  })(),
}));
// The shared-account test depends on this refusal: `answer` queues by login token where
// `isOnePersons` says no, and by user id otherwise.
onAccountChange(({ username }) => {
  if (username === 'group') throw new Failure(403, 'Many people use it');
});
let arrived = 0;
route('GET', '/test/together', async () => {
  arrived++;
  // Holds the first request open until the second has entered the handler. If both waited in one
  // line, the second would never start and the count would stay at 1. It is never reset, so
  // exactly two requests may come here.
  await eventually(() => expect(arrived).toBe(2));
  return { type: 'text/plain', body: 'both' };
});

describe('routes', () => {
  let server: Server;
  const ask = (path: string, init?: RequestInit) => fetch(server.url + path, init);
  beforeAll(async () => {
    server = await testServer();
  });
  afterAll(() => server.close());

  test('know what the address says, and name a download whatever its name holds', async () => {
    const answer = await ask('/test/hello/fox?token=5');
    expect(await answer.text()).toBe('fox 5 undefined');
    // In UTF-8 ü is C3 BC and ß is C3 9F. The plain name beside it gets one underscore for each of
    // these letters and for each quotation mark.
    const name = `filename*=UTF-8''Gr%C3%BC%C3%9Fe%20%221%22.txt`;
    expect(answer.headers.get('content-disposition')).toBe(`attachment; filename="Gr__e _1_.txt"; ${name}`);
  });

  test('answer a failure with a short page and keep the matter of a fault to themselves', async () => {
    const refused = await ask('/test/refused');
    expect([refused.status, await refused.text()]).toEqual([403, expect.stringContaining('Not &#60;here&#62;')]);
    const fault = await ask('/test/fault');
    expect([fault.status, await fault.text()]).toEqual([500, expect.not.stringContaining('inner')]);
    expect((await ask('/test/refused', { method: 'POST' })).status).toBe(404);
  });

  test('read documents while they send; an answer that breaks off never looks whole', async () => {
    expect(await (await ask('/test/long')).text()).toBe('a0 null');
    // The rejection may come from `fetch` or from `text()`, so both stand in one chain. A complete
    // error page would resolve and fail the test.
    await expect(ask('/test/broken').then(answer => answer.text())).rejects.toThrow();
  });

  test('keep no phone waiting for another one that is signed in to the same account', async () => {
    const group = await server.run(() => Users.insert({ username: 'group' }));
    // `map` starts both requests without waiting for either, each with its own login; one after
    // the other, the first would wait in vain.
    const answers = [1, 2].map(async () => {
      const { token } = await server.run(() => startLogin(group));
      return (await ask('/test/together', { headers: { cookie: `login=${token}` } })).text();
    });
    expect(await Promise.all(answers)).toEqual(['both', 'both']);
  });
});

test.skipIf(!postgresProgram)('a server whose database only reads is not well', async () => {
  const url = await freshDatabase();
  const server = await testServer({ driver: await openPostgres(url) });
  const health = async () => (await fetch(`${server.url}/health`)).status;
  expect(await health()).toBe(200);
  const office = new Client({ connectionString: url });
  await office.connect();
  const onlyRead = async (isOn: boolean) => {
    // ALTER DATABASE is itself a write, so this session must be allowed to write, whatever default
    // it began with.
    await office.query(`SET default_transaction_read_only = off`);
    await office.query(`ALTER DATABASE ${office.database} SET default_transaction_read_only = ${isOn}`);
    // The database's new default counts only for sessions that begin later. Ending all others
    // makes the server connect anew and meet it, while this connection survives to switch it back.
    await office.query(
      `SELECT pg_terminate_backend(pid) FROM pg_stat_activity WHERE datname = current_database() AND pid <> pg_backend_pid()`,
    );
  };
  await onlyRead(true);
  await eventually(async () => expect(await health()).toBe(503));
  await onlyRead(false);
  await eventually(async () => expect(await health()).toBe(200));
  await office.end();
  await server.close();
});

test('the client: compressed, kept for good where names change, and its page for every address of its own', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'client-'));
  await mkdir(join(folder, 'assets'));
  await writeFile(join(folder, 'index.html'), '<script>start()</script>');
  await writeFile(join(folder, 'assets/app-1.js'), 'script');
  // Only this file has a compressed twin, so the page and the flag are expected without a content
  // encoding. `fetch` unpacks the body but leaves the header to be checked.
  await writeFile(join(folder, 'assets/app-1.js.br'), brotliCompressSync('script'));
  await writeFile(join(folder, 'flag.png'), 'flag');
  const http = Fastify();
  serveClient(http, folder);
  const url = await http.listen();
  const ask = async (path: string) => {
    const { status, headers, body } = await fetch(url + path, { headers: { 'accept-encoding': 'br' } });
    const text = await new Response(body).text();
    return [status, text, headers.get('content-encoding'), headers.get('content-type'), headers.get('cache-control')];
  };
  const page = [200, '<script>start()</script>', null, 'text/html; charset=utf-8', 'no-cache'];
  expect(await ask('/')).toEqual(page);
  expect(await ask('/play/x/assignments?y=1.5')).toEqual(page);
  expect(await ask('/assets/app-1.js')).toEqual([
    200,
    'script',
    'br',
    'application/javascript; charset=utf-8',
    'public, max-age=31536000, immutable',
  ]);
  expect(await ask('/flag.png')).toEqual([200, 'flag', null, 'image/png', 'public, max-age=3600']);
  // A missing asset must not get the page, which a browser would then take for a script.
  expect((await ask('/assets/app-0.js'))[0]).toBe(404);
  const rulesOf = async (path: string) => (await fetch(url + path)).headers.get('content-security-policy');
  // The hash admits an inline script of exactly that content, so changing the script in
  // `index.html` needs a new hash here.
  expect([await rulesOf('/'), await rulesOf('/ar/world/')]).toEqual([
    expect.stringMatching(
      /^default-src 'self'; script-src 'self' [^;]* 'sha256-DIm7WJS6ZKDYe5qFLPy\+h4JFI9Bol5QmYC57mt3Fb00='/,
    ),
    expect.stringMatching(/^sandbox allow-scripts;/),
  ]);
  await http.close();
  await rm(folder, { recursive: true });
});
