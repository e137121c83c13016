import { setTimeout as sleep } from 'node:timers/promises';
import { WebSocket } from 'ws';
import { publication } from '#platform/server/publications.ts';
import type { Server } from '#platform/server/server.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { operation } from '#platform/shared/operation.ts';
import { livePath } from '#platform/shared/protocol.ts';
import { publications } from '#platform/shared/publications.ts';
import { postgresProgram, startPostgres } from '../tests/support/postgres.ts';

const documentCount = 50_000;
const loads = 5;

const Records = collection<Document & { n: number; secret?: string }>('bench records');
publication(publications({ 'bench records': {} })['bench records'], {}, () => [
  Records.query({}, { fields: { without: ['secret'] } }),
]);
const count = operation('bench count', [], async () => {
  // The changed record is one of which somebody is being told just now.
  await Records.update(`r${1 + Math.floor(Math.random() * documentCount)}`, record => {
    record.n++;
  });
});

const fill = `INSERT INTO "bench records" (_id, doc) SELECT 'r' || i, json_build_object('_id', 'r' || i, 'n', i, 'log',
  (SELECT json_agg(json_build_object('_id', j, 'text', 'found the bridge and answered the question about the river'))
  FROM generate_series(1, 10) j)) FROM generate_series(1, ${documentCount}) i`;

/** Ends when somebody who opens a page has been sent all documents. */
async function load(server: Server): Promise<void> {
  const socket = new WebSocket(server.url.replace('http', 'ws') + livePath);
  const hello = { kind: 'hello', version: 1 };
  const subscribe = { kind: 'subscribe', id: 's', publication: 'bench records', args: [] };
  socket.on('open', () => socket.send(JSON.stringify([hello, subscribe])));
  await new Promise<void>(resolve => {
    socket.on('message', (data: Buffer) => data.includes('"kind":"ready"') && resolve());
  });
  socket.close();
}

/** How long others' calls take while somebody is sent 50,000 documents: the longest of all, in the middle one of some loads. */
export default async function longAnswer(): Promise<string[]> {
  if (!postgresProgram) return [];
  const postgres = await startPostgres();
  const server = await testServer({ driver: await openPostgres(await postgres.createDatabase()) });
  await server.driver.query(fill);
  for (let i = 0; i < 1000; i++) await callAs(server, null, count);
  const longest: number[] = [];
  for (let i = 0; i < loads; i++) {
    let isLoading = true;
    const loading = load(server).then(() => {
      isLoading = false;
    });
    let most = 0;
    while (isLoading) {
      const start = performance.now();
      await callAs(server, null, count);
      most = Math.max(most, performance.now() - start);
      await sleep(5);
    }
    await loading;
    longest.push(most);
    // Results that nobody watches are forgotten after five seconds, and read anew.
    await sleep(6000);
  }
  await server.close();
  await postgres.stop();
  return [`long-answer-ms: ${longest.toSorted((a, b) => a - b)[loads >> 1]?.toFixed(0)}`];
}
