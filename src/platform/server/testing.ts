import { randomUUID } from 'node:crypto';
import { existsSync, rmSync } from 'node:fs';
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Document } from '#platform/shared/documents.ts';
import { randomId } from '#platform/shared/ids.ts';
import { type Operation, operationNamed } from '#platform/shared/operation.ts';
import { read, write } from '#platform/shared/wire.ts';
import { recordIdOf } from './call-records.ts';
import { callKeyOf, runCall } from './calls.ts';
import type { LiveResult } from './live/result.ts';
import { type Receiver, Subscription } from './live/subscription.ts';
import { silenceLog } from './log.ts';
import { Server, type ServerOptions } from './server.ts';
import type { Driver } from './store/driver.ts';
import { openEmbedded } from './store/driver-embedded.ts';
import { Transaction } from './store/transaction.ts';

Transaction.mayIdle = false;

const dumps = 'node_modules/.cache/databases';

/** An embedded database in memory. The first on a machine leaves a dump, from which all others start quickly. */
export async function memoryDatabase(): Promise<Driver> {
  const { version } = JSON.parse(await readFile('node_modules/@electric-sql/pglite/package.json', 'utf8'));
  const file = `${dumps}/empty-${version}.tar`;
  if (existsSync(file)) return openEmbedded({ dump: new Blob([new Uint8Array(await readFile(file))]) });
  const driver = await openEmbedded({});
  await mkdir(dumps, { recursive: true });
  const fresh = `${file}.${randomUUID()}`;
  await writeFile(fresh, Buffer.from(await (await driver.dump()).arrayBuffer()));
  await rename(fresh, file);
  return driver;
}

const folders: string[] = [];
process.on('exit', () => {
  for (const folder of folders) rmSync(folder, { recursive: true, force: true });
});

/** A folder that is made by whoever writes to it first, and goes with this process. */
export function temporaryFolder(): string {
  const folder = join(tmpdir(), `games-${randomId()}`);
  folders.push(folder);
  return folder;
}

/** A server for tests, on a database in memory unless another is given. Its maps ask nobody outside. */
export async function testServer(options: Partial<ServerOptions> = {}) {
  silenceLog();
  const driver = options.driver ?? (await memoryDatabase());
  const settings = { ...options.settings, public: { OPEN_MAPS_URL: '', ...options.settings?.public } };
  const server = new Server({ data: temporaryFolder(), ...options, settings, driver });
  await server.start(options);
  return server;
}

/** Calls an operation as a client of this user would, without a line between them: through its door and the wire. */
export const callAs = <Args extends unknown[], R>(
  server: Server,
  userId: string | null,
  operation: Operation<Args, R>,
  ...args: Args
): Promise<R> => callNamedAs(server, userId, operation.operationName, ...args) as Promise<R>;

/** Calls an operation by its name, with arguments that no type checks. */
export async function callNamedAs(
  server: Server,
  userId: string | null,
  name: string,
  ...args: unknown[]
): Promise<unknown> {
  const operation = operationNamed(name);
  if (!operation) throw new Error(`There is no operation ${name}.`);
  const id = randomId();
  const caller = { userId, address: 'test', login: `login of ${userId}` };
  const sent = read(write(args)) as unknown[];
  const answer = await runCall(server, caller, operation, sent, id);
  if (operation.options.stages) {
    // The record of the answer is missing, as after a server that died when all was done: nothing may happen twice.
    await server.driver.query('DELETE FROM calls WHERE id = $1', [recordIdOf(callKeyOf(userId, id))]);
    const repeated = await runCall(server, caller, operation, sent, id, { again: true, isOver: true });
    if (repeated !== answer) throw new Error(`${name} answered ${answer}, and ${repeated} when it came again.`);
  }
  return read(answer);
}

/** What a subscriber of this publication gets: documents by collection, with the fields that this user may see. */
export async function readAs(
  server: Server,
  userId: string | null,
  publication: string,
  ...args: unknown[]
): Promise<Record<string, Document[]>> {
  const results = new Set<LiveResult>();
  const documents = await new Promise<Record<string, Document[]>>((resolve, reject) => {
    const receiver: Receiver = {
      userId,
      asksAgain: () => {},
      asking: work => work(),
      need: result => results.add(result),
      leave: () => {},
      ready: () => {
        const found: Record<string, Document[]> = {};
        for (const { collection, documents } of results) {
          found[collection.name] = [...(found[collection.name] ?? []), ...documents];
        }
        resolve(found);
      },
      ended: (_id, failure) => reject(failure),
    };
    const subscription = new Subscription(server, receiver, 'test', publication, read(write(args)) as unknown[]);
    void subscription.ask().then(() => subscription.stop());
  });
  return documents;
}
