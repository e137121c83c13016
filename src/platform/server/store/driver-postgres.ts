import { createHash } from 'node:crypto';
import { Socket } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import pg from 'pg';
import { parse } from 'pg-connection-string';
import { Failure } from '#platform/shared/failures.ts';
import { DatabaseAway, type Driver, type Queryable, type Row } from './driver.ts';
import { presence } from './presence.ts';

const parsers: Record<number, (value: string) => unknown> = { 20: Number, 114: value => value, 3802: value => value };
const types = {
  getTypeParser: (oid: number, format?: 'text' | 'binary') =>
    parsers[oid] ?? (pg.types.getTypeParser(oid, format as 'text') as (value: string) => unknown),
};

// Statements are few and come again and again: each connection prepares them once.
const names = new Map<string, string>();
function nameOf(sql: string): string {
  let name = names.get(sql);
  if (!name) {
    name = createHash('sha1').update(sql).digest('base64url');
    if (names.size < 5000) names.set(sql, name);
  }
  return name;
}

/** Milliseconds between tries of the line that brings notices, and for an answer there or a new connection. */
const patience = 10_000;

/**
 * A server that froze or lost its network within a transaction would hold its locks for hours. PostgreSQL ends the
 * transaction when it hears nothing for this long.
 */
const longestIdleMs = 7000;

/** What each address says, together with the files that it names, such as certificates. */
const addresses = new Map<string, pg.ClientConfig>();

/** Reads the files anew, as somebody may have renewed them. While one can't be read, its last content counts. */
function readAddress(url: string): pg.ClientConfig | undefined {
  try {
    addresses.set(url, parse(url) as pg.ClientConfig);
  } catch (error) {
    if (!addresses.has(url)) throw error;
  }
  return addresses.get(url);
}

class Client extends pg.Client {
  constructor({ connectionString = '', ...config }: pg.ClientConfig = {}) {
    // Limits the time for opening a connection. The pool's own limit would also end the wait for a free one.
    super({ ...config, ...readAddress(connectionString), connectionTimeoutMillis: patience });
    const { query, connect } = this;
    this.query = ((...args: unknown[]) => {
      this.#bundle();
      return Reflect.apply(query, this, args);
    }) as typeof query;
    // Whatever keeps a connection from beginning, such as a certificate that has run out, refuses nothing that was asked.
    this.connect = ((told?: (error: unknown) => void) => {
      const opened = (error: unknown) => told?.(error && new DatabaseAway(error));
      return Reflect.apply(connect, this, told ? [opened] : []);
    }) as typeof connect;
  }

  /** Statements of one tick leave as one packet: each write takes a while, and wakes the database. */
  #bundle(): void {
    const { stream } = this.connection;
    if (stream.writableCorked) return;
    stream.cork();
    process.nextTick(() => stream.uncork());
  }
}

/** Which database an address means, for the log: without user and password. */
export function nameOfDatabase(url: string): string {
  const { host, port, database } = new pg.Client(url);
  return `${database} at ${host}:${port}`;
}

const oldestVersion = 14;

async function requireUsable(database: Queryable): Promise<void> {
  const [row] = await database.query(
    `SELECT current_setting('server_version_num')::int / 10000 AS version,
      has_schema_privilege(current_schema(), 'CREATE') AS may_make_tables`,
  );
  const version = Number(row?.version);
  if (version < oldestVersion) {
    throw new Failure(
      'database',
      `DATABASE_URL leads to PostgreSQL ${version}, and this needs ${oldestVersion} or later: update the database's server first`,
    );
  }
  if (!row?.may_make_tables) {
    throw new Failure(
      'database',
      'DATABASE_URL leads to a database in which its user may make no tables: it needs one of its own, made by "createdb --owner"',
    );
  }
}

/** A PostgreSQL server, which many instances may share. */
export async function openPostgres(url: string, poolSize = 20): Promise<Driver> {
  const sockets = new Set<Socket>();
  const pool = new pg.Pool({
    connectionString: url,
    application_name: 'location-games',
    max: poolSize,
    pipeline: true,
    types: types as never,
    idle_in_transaction_session_timeout: longestIdleMs,
    Client,
    stream() {
      const socket = new Socket();
      sockets.add(socket);
      return socket.on('close', () => sockets.delete(socket));
    },
  });
  // A server that restarts breaks its connections, also those in use. The pool replaces them, and who waits is told.
  pool.on('error', () => {});
  const ends = new WeakMap<object, Error>();
  pool.on('connect', client => {
    client.on('error', error => {
      if (!ends.has(client)) ends.set(client, error);
    });
  });
  const answered = presence();
  /** A question on a connection that has ended fails for the reason of that end. */
  const answeredBy = <T>(client: object, answer: Promise<T>) =>
    answered(answer.catch(error => Promise.reject(ends.get(client) ?? error)));
  const queryable = (client: pg.PoolClient | pg.Pool): Queryable => ({
    async query(sql, values = []) {
      const answer = client.query<Row>({ name: nameOf(sql), text: sql, values: values as unknown[] });
      return (await answeredBy(client, answer)).rows;
    },
  });
  await requireUsable(queryable(pool));
  let closed = false;
  let listening: pg.Client | undefined;

  return {
    ...queryable(pool),
    embedded: false,
    async script(sql) {
      const client = await answered(pool.connect());
      try {
        await answeredBy(client, client.query(sql));
        client.release();
      } catch (error) {
        // The transaction that a script has begun would stay open.
        client.release(true);
        throw error;
      }
    },
    async begin() {
      const client = await answered(pool.connect());
      const { query } = queryable(client);
      // Statements leave without waiting for the answers to those before them: each wait is a way there and back.
      let failure: unknown;
      const sent: Promise<unknown>[] = [];
      const note = (...answers: Promise<unknown>[]) => {
        // `settle` throws the first failure, at the next question or at the commit.
        for (const answer of answers) answer.catch(() => {});
        sent.push(...answers);
      };
      note(answeredBy(client, client.query('BEGIN')));
      const settle = async () => {
        for (const result of await Promise.allSettled(sent.splice(0))) {
          // Statements after a failed one are refused for that alone: the first failure tells why.
          if (result.status === 'rejected') failure ??= result.reason;
        }
        if (failure) throw failure;
      };
      const end = async (sql: string) => {
        await answeredBy(client, client.query(sql));
      };
      return {
        async query(sql, values) {
          const rows = query(sql, values);
          note(rows);
          await settle();
          return rows;
        },
        send({ sql, values }, received) {
          note(query(sql, values).then(received));
        },
        async commit(stored, last = []) {
          note(...last.map(statement => query(statement.sql, statement.values)), end('COMMIT'));
          // A failed statement turns the commit into a roll-back.
          await settle();
          stored();
          client.release();
        },
        rollback: () =>
          end('ROLLBACK').then(
            () => client.release(),
            error => client.release(error),
          ),
      };
    },
    async listen(channel, listener, renewed) {
      const connect = async () => {
        const client = new Client({
          connectionString: url,
          application_name: 'location-games',
          query_timeout: patience,
        });
        let asking: NodeJS.Timeout | undefined;
        let lose = () => {};
        const lost = new Promise<void>(resolve => {
          lose = resolve;
        }).then(() => {
          clearInterval(asking);
          client.removeAllListeners('notification');
          client.end().catch(() => {});
        });
        client.on('error', lose).on('end', lose);
        client.on('notification', notice => listener(notice.payload ?? ''));
        try {
          await client.connect();
          await client.query(`LISTEN ${pg.escapeIdentifier(channel)}`);
        } catch (error) {
          lose();
          throw error;
        }
        // A network may go silent without a word to either side. Questions on the other lines may take long, so this
        // one tells for all.
        const failed = ({ message }: Error) => {
          lose();
          if (!/timeout/i.test(message)) return;
          for (const socket of sockets) socket.destroy(new Error('The connection has gone silent.'));
        };
        asking = setInterval(() => client.query('SELECT 1').catch(failed), patience).unref();
        listening = client;
        return { lost };
      };
      const keepUp = async (connected: { lost: Promise<void> }) => {
        await connected.lost;
        while (!closed) {
          await sleep(500);
          const again = await connect().catch(() => undefined);
          if (!again) continue;
          renewed();
          await again.lost;
        }
      };
      void keepUp(await connect());
    },
    async close() {
      closed = true;
      await listening?.end();
      await pool.end();
    },
  };
}
