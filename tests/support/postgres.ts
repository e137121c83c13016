import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chownSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { Client } from 'pg';
import { findPostgres } from '../../scripts/programs.mjs';

/** PostgreSQL's `initdb`, where PostgreSQL is installed; without it, tests that need a server are skipped. */
export const postgresProgram = findPostgres();

export interface Postgres {
  /** Makes an empty database and gives its URL. */
  createDatabase(): Promise<string>;
  stop(): Promise<void>;
}

/**
 * Starts a PostgreSQL server for the caller alone, with its data in a temporary folder. It ends with this process at
 * the latest. Unless `durable`, it never waits for the disk: right for tests, wrong for measuring.
 */
export async function startPostgres({ durable = false } = {}): Promise<Postgres> {
  if (!postgresProgram) throw new Error('PostgreSQL is not installed.');
  const folder = mkdtempSync(join(tmpdir(), 'postgres-'));
  const data = join(folder, 'data');
  const user = unprivilegedUser();
  if (user) chownSync(folder, user.uid, user.gid);

  execFileSync(
    postgresProgram,
    // Texts sort by language, as on most servers: a query that forgets its collation shows.
    `--username=test --auth=trust --no-sync --encoding=UTF8 --locale=C.UTF-8 --locale-provider=icu --icu-locale=en`
      .split(' ')
      .concat('--pgdata', data),
    { ...user, cwd: folder, stdio: ['ignore', 'ignore', 'pipe'] },
  );

  const settings = {
    listen_addresses: '',
    unix_socket_directories: folder,
    max_connections: 200,
    ...(durable ? {} : { fsync: 'off', full_page_writes: 'off', synchronous_commit: 'off' }),
  };
  const command = [join(dirname(postgresProgram), 'postgres'), '-D', data];
  for (const [name, value] of Object.entries(settings)) command.push('-c', `${name}=${value}`);
  // The shell's input ends when this process does, however it does, and takes the server and its data with it.
  const shell = spawn('sh', ['-c', '"$@" & cat; kill -QUIT $!; wait; rm -rf "$0"', folder, ...command], {
    ...user,
    cwd: tmpdir(),
    detached: true,
    stdio: ['pipe', 'ignore', 'ignore'],
  });
  shell.unref();

  const url = (database: string) => `postgres://test@localhost/${database}?host=${folder}`;
  const run = async (sql: string) => {
    const client = new Client({ connectionString: url('postgres') });
    try {
      await client.connect();
      await client.query(sql);
    } finally {
      await client.end();
    }
  };
  for (const deadline = Date.now() + 60_000; ; await setTimeout(20)) {
    try {
      await run('SELECT 1');
      break;
    } catch (error) {
      if (Date.now() > deadline) throw error;
    }
  }

  let databases = 0;
  return {
    async createDatabase() {
      const name = `test${++databases}`;
      await run(`CREATE DATABASE ${name}`);
      return url(name);
    },
    async stop() {
      shell.ref();
      shell.stdin.end();
      await once(shell, 'exit');
    },
  };
}

/** A user without rights for the server: PostgreSQL refuses to run as root. */
function unprivilegedUser() {
  if (process.getuid?.() !== 0) return undefined;
  const id = (kind: string) => Number(execFileSync('id', [kind, 'postgres'], { encoding: 'utf8' }));
  return { uid: id('-u'), gid: id('-g') };
}
