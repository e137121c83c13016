import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { WebSocket, WebSocketServer } from 'ws';
import { publication } from '#platform/server/publications.ts';
import type { Server } from '#platform/server/server.ts';
import type { Driver } from '#platform/server/store/driver.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { layoutOf } from '#platform/server/store/schema.ts';
import { testServer } from '#platform/server/testing.ts';
import { text } from '#platform/shared/arguments.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { operation } from '#platform/shared/operation.ts';
import { type ClientFrame, livePath, type ServerFrame } from '#platform/shared/protocol.ts';
import { argument, publications } from '#platform/shared/publications.ts';
import { read, write } from '#platform/shared/wire.ts';
import { postgresProgram, startPostgres } from '../tests/support/postgres.ts';
import { ratio } from './ratio.ts';

interface Game extends Document {
  group: string;
  teams: { _id: string; score: number; log: string[] }[];
}

const Plays = collection<Game>('bench plays', { indexes: ['group'] });
const { 'bench group': benchGroup } = publications({ 'bench group': { group: argument<string>() } });
publication(benchGroup, { group: text() }, (_reader, { group }) => [Plays.query({ group }, { fields: 'all' })]);
const score = operation('bench score', [text()], async (_call, id) => {
  await Plays.update(id, game => {
    const [team] = game.teams;
    if (team) team.score++;
  });
});

/** A document of about this many characters. */
function game(_id: string, group: string, size: number): Game {
  const log = ['found the bridge and answered the question about the river', 'took a photo at the old mill'];
  const teams = Array.from({ length: Math.ceil(size / 140) }, (_, i) => ({ _id: `team${i}`, score: 0, log }));
  return { _id, group, teams };
}

interface Phone {
  socket: WebSocket;
  send(frame: ClientFrame): void;
  /** Called with each message, and its length in bytes. */
  heard: (frames: ServerFrame[], bytes: number) => void;
}

async function phone(server: Server, group?: string): Promise<Phone> {
  const socket = new WebSocket(server.url.replace('http', 'ws') + livePath);
  const made: Phone = { socket, send: frame => socket.send(write([frame])), heard: () => {} };
  const ready = new Promise<void>(resolve => {
    made.heard = frames => {
      if (frames.some(frame => frame.kind === (group ? 'ready' : 'welcome'))) resolve();
    };
  });
  socket.on('message', (data: Buffer) => made.heard(read(String(data)) as ServerFrame[], data.length));
  await new Promise(resolve => socket.on('open', resolve));
  made.send({ kind: 'hello', version: 1 });
  if (group) made.send({ kind: 'subscribe', id: 's', publication: 'bench group', args: [group] });
  await ready;
  made.heard = () => {};
  return made;
}

let calls = 0;
function call(caller: Phone, id: string): Promise<void> {
  const callId = `bench${++calls}`;
  return new Promise(resolve => {
    caller.heard = frames => {
      if (frames.some(frame => frame.kind === 'answer' && frame.id === callId)) resolve();
    };
    caller.send({ kind: 'call', id: callId, operation: score.operationName, args: [id] });
  });
}

async function updates(server: Server): Promise<[number, number]> {
  const document = game('one', 'group', 30_000);
  await server.run(() => Plays.insert(document));
  const stored = write(document);
  const { table } = layoutOf(Plays);
  const sql = { read: `SELECT doc FROM ${table} WHERE _id = $1`, write: `UPDATE ${table} SET doc = $2 WHERE _id = $1` };
  const bare = async () => {
    await server.driver.query(sql.read, ['one']);
    await server.driver.query(sql.write, ['one', stored]);
  };
  await phone(server, 'group');
  const caller = await phone(server);
  const cost = await ratio(() => call(caller, 'one'), bare);

  const strangers = Array.from({ length: 200 }, (_, i) => `stranger${i}`);
  await server.run(async () => {
    for (const group of strangers) await Plays.insert(game(group, group, 3000));
  });
  await Promise.all(strangers.flatMap(group => Array.from({ length: 10 }, () => phone(server, group))));
  const among = await ratio(() => call(caller, 'one'), bare);
  return [cost, among / cost];
}

async function fanOut(server: Server): Promise<[number, number]> {
  const size = 700_000;
  await server.run(() => Plays.insert(game('large', 'crowd', size)));
  const phones = await Promise.all(Array.from({ length: 1000 }, () => phone(server, 'crowd')));
  let bytes = 0;
  let message = '';
  const everybody = (send: () => unknown, listeners: Phone[]) =>
    new Promise<void>(resolve => {
      let waiting = listeners.length;
      for (const one of listeners) {
        one.heard = (frames, length) => {
          bytes = length;
          message ||= write(frames);
          if (--waiting === 0) resolve();
        };
      }
      void send();
    });
  const change = () =>
    server.run(() =>
      Plays.update('large', draft => {
        const [team] = draft.teams;
        if (team) team.score++;
      }),
    );
  // The change itself is no part of the delivery: the clock starts when the documents are stored.
  const publish = server.live.publish.bind(server.live);
  let start = 0;
  server.live.publish = changes => {
    start = performance.now();
    return publish(changes);
  };
  const times: number[] = [];
  for (let i = 0; i < 60; i++) {
    await everybody(change, phones);
    times.push(performance.now() - start);
  }
  for (const { socket } of phones) socket.terminate();

  const bare = new WebSocketServer({ port: 0, perMessageDeflate: false });
  const { port } = bare.address() as { port: number };
  const plain = await Promise.all(
    Array.from({ length: 1000 }, async () => {
      const socket = new WebSocket(`ws://127.0.0.1:${port}`);
      await new Promise(resolve => socket.on('open', resolve));
      const made: Phone = { socket, send: () => {}, heard: () => {} };
      socket.on('message', (data: Buffer) => made.heard(read(String(data)) as ServerFrame[], data.length));
      return made;
    }),
  );
  const written = Buffer.from(message);
  const bareTimes: number[] = [];
  for (let i = 0; i < 60; i++) {
    const began = performance.now();
    await everybody(() => {
      for (const client of bare.clients) client.send(written, { binary: false });
    }, plain);
    bareTimes.push(performance.now() - began);
  }
  const middle = (list: number[]) => list.slice(10).toSorted((a, b) => a - b)[25] ?? 1;
  return [middle(times) / middle(bareTimes), bytes];
}

async function measure(driver: Driver, suffix: string): Promise<string[]> {
  const server = await testServer({ driver });
  const [cost, unrelated] = await updates(server);
  const [delivery, bytes] = await fanOut(server);
  return [
    `update-cost${suffix}: ${cost.toFixed(2)}`,
    `unrelated-load${suffix}: ${unrelated.toFixed(2)}`,
    `fan-out${suffix}: ${delivery.toFixed(2)}`,
    `score-bytes${suffix}: ${bytes}`,
  ];
}

export default async function platform(): Promise<string[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const lines = await measure(await openEmbedded({ folder }), '');
  rmSync(folder, { recursive: true });
  if (!postgresProgram) return lines;
  const postgres = await startPostgres({ durable: true });
  lines.push(...(await measure(await openPostgres(await postgres.createDatabase()), '-postgresql')));
  await postgres.stop();
  return lines;
}
