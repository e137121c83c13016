import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { randomId } from '#platform/shared/ids.ts';
import type { Operation } from '#platform/shared/operation.ts';
import { read, write } from '#platform/shared/wire.ts';
import { carryOut } from './calls.ts';
import { Server, type ServerOptions } from './server.ts';
import type { Driver } from './store/driver.ts';
import { openEmbedded } from './store/driver-embedded.ts';

const folder = 'node_modules/.cache/databases';

/** An embedded database in memory. The first on a machine leaves a dump, from which all others start quickly. */
export async function memoryDatabase(): Promise<Driver> {
  const { version } = JSON.parse(await readFile('node_modules/@electric-sql/pglite/package.json', 'utf8'));
  const file = `${folder}/empty-${version}.tar`;
  if (existsSync(file)) return openEmbedded({ dump: new Blob([new Uint8Array(await readFile(file))]) });
  const driver = await openEmbedded({});
  await mkdir(folder, { recursive: true });
  const fresh = `${file}.${randomUUID()}`;
  await writeFile(fresh, Buffer.from(await (await driver.dump()).arrayBuffer()));
  await rename(fresh, file);
  return driver;
}

/** A server for tests, on a database in memory unless another is given. */
export async function testServer(options: Partial<ServerOptions> = {}) {
  const driver = options.driver ?? (await memoryDatabase());
  const server = new Server({ ...options, driver });
  await server.start(options);
  return server;
}

/** Calls an operation as a client of this user would, without a line between them: through its door and the wire. */
export async function callAs<Args extends unknown[], R>(
  server: Server,
  userId: string | null,
  operation: Operation<Args, R>,
  ...args: Args
): Promise<R> {
  const caller = { userId, address: 'test' };
  const sent = read(write(args)) as unknown[];
  return read(await carryOut(server, caller, operation as unknown as Operation, sent, randomId())) as R;
}
