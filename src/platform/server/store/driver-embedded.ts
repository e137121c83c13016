import { messages, PGlite, types } from '@electric-sql/pglite';
import { serialize } from 'pg-protocol';
import { openFolder } from './database-folder.ts';
import { DatabaseAway, type Driver, type Row, type Statement } from './driver.ts';
import { presence } from './presence.ts';

const asText = (value: string) => value;
// json and jsonb stay text: the store reads them itself.
const parsers = { [types.JSON]: asText, [types.JSONB]: asText, [types.INT8]: Number };

/** Bytes of the database's log. Everybody waits while they are written into the tables, so it is little at once. */
const longLog = 32_000_000;
const secondsBetweenLooks = 10;

interface Folder {
  folder: string;
  /** Told when the database has given up, as on a full disk: only a new process can open it again. */
  onEnd?: (reason: string) => void;
}

/** PostgreSQL inside this process, with its files in a folder, or in memory (from a dump, which is quicker). */
export async function openEmbedded(source: Folder | { dump?: Blob }): Promise<Driver & { dump(): Promise<Blob> }> {
  const answered = presence();
  let ended: DatabaseAway | undefined;
  const end = (reason: string) => {
    ended ??= new DatabaseAway(new Error(reason));
    if ('folder' in source) source.onEnd?.(reason);
  };
  const { database, flushed } =
    'folder' in source
      ? await openFolder(source.folder, end)
      : { database: await PGlite.create({ loadDataDir: source.dump }), flushed: async () => {} };
  // A database that gave up never answers, so its end answers for it.
  const ask = async <T>(question: () => Promise<T>): Promise<T> => {
    if (ended) throw ended;
    try {
      return await answered(question());
    } catch (error) {
      throw ended ?? error;
    }
  };
  const run = preparedStatements(steps => ask(() => database.execProtocol(steps)));

  // Transactions run one at a time: each waits for the end of the one before.
  let last: Promise<void> = Promise.resolve();
  const enterQueue = async (): Promise<() => void> => {
    const before = last;
    let done = () => {};
    last = new Promise(resolve => {
      done = resolve;
    });
    await before;
    return done;
  };
  const alone = async <T>(work: () => Promise<T>): Promise<T> => {
    const done = await enterQueue();
    try {
      return await work();
    } finally {
      done();
    }
  };

  const query = async (sql: string, values?: readonly unknown[]) => {
    const [rows = []] = await alone(() => run(statement(sql, values)));
    await ask(flushed);
    return rows;
  };
  const script = async (sql: string) => {
    await alone(() => ask(() => database.exec(sql)));
    await ask(flushed);
  };

  // A PostgreSQL server shortens its log by itself. Here it would grow until the next start, which reads all of it.
  const shortenLog = async () => {
    const [log] = await query(
      `SELECT pg_current_wal_lsn() - redo_lsn > ${longLog} AS long FROM pg_control_checkpoint()`,
    );
    if (log?.long) await script('CHECKPOINT');
  };
  const shortening = setInterval(() => shortenLog().catch(() => {}), secondsBetweenLooks * 1000).unref();

  return {
    embedded: true,
    query,
    script,
    async begin() {
      const done = await enterQueue();
      // Each step costs as much as a small query: a statement that nobody waits for goes along with the next, or the
      // last.
      const waiting: { statement: Statement; received: (rows: Row[]) => void }[] = [];
      let begun = false;
      // After a statement that failed the database answers a commit with a roll-back, and no error.
      let failure: unknown;
      const all = async (first: readonly Statement[], ...statements: Statement[]): Promise<Row[]> => {
        if (failure) throw failure;
        const sent = waiting.splice(0);
        const asked = run(...first, ...sent.map(one => one.statement), ...statements);
        asked.catch(error => {
          failure ??= error;
        });
        const rows = await asked;
        sent.forEach(({ received }, i) => {
          received(rows[first.length + i] ?? []);
        });
        return rows.at(-1) ?? [];
      };
      return {
        query(sql, values) {
          const first = begun ? [] : [statement('BEGIN')];
          begun = true;
          return all(first, statement(sql, values));
        },
        send(statement, received) {
          waiting.push({ statement, received });
        },
        async commit(stored, last = []) {
          // Statements sent in one step are a transaction of their own.
          if (begun) await all([], ...last, statement('COMMIT'));
          else if (waiting.length || last.length) await all([], ...last);
          stored();
          done();
          await ask(flushed);
        },
        async rollback() {
          try {
            if (begun) await run(statement('ROLLBACK'));
          } finally {
            done();
          }
        },
      };
    },
    async listen() {},
    close: () =>
      alone(async () => {
        clearInterval(shortening);
        if (!ended) await database.close();
      }),
    dump: () => database.dumpDataDir('none') as Promise<Blob>,
  };
}

const statement = (sql: string, values: readonly unknown[] = []): Statement => ({ sql, values });

interface Prepared {
  name: string;
  /** The columns of the statement's rows, once it has been asked. */
  fields?: messages.RowDescriptionMessage['fields'];
}

/** Prepares each statement once, and takes several in one step. Gives the rows of each. */
function preparedStatements(ask: PGlite['execProtocol']) {
  const known = new Map<string, Prepared>();
  let count = 0;
  const { parse, bind, describe, execute, sync } = serialize;
  let last: Promise<unknown> = Promise.resolve();

  const run = async (statements: readonly Statement[]): Promise<Row[][]> => {
    const fresh = new Map<string, Prepared>();
    const steps: Uint8Array[] = [];
    const taken = statements.map(({ sql, values }) => {
      // A name is never used twice: one may stand although its step failed.
      const prepared = known.get(sql) ?? fresh.get(sql) ?? { name: `s${count++}` };
      if (!known.has(sql) && !fresh.has(sql)) {
        fresh.set(sql, prepared);
        steps.push(parse({ name: prepared.name, text: sql }));
      }
      steps.push(bind({ statement: prepared.name, values: values.map(written) }));
      if (!prepared.fields) steps.push(describe({ type: 'P' }));
      steps.push(execute({}));
      return prepared;
    });
    const { messages: answers } = await ask(Buffer.concat([...steps, sync()]));
    for (const [sql, prepared] of fresh) known.set(sql, prepared);

    const results: Row[][] = [];
    for (const answer of answers) {
      if (answer.name === 'bindComplete') results.push([]);
      const prepared = taken[results.length - 1];
      if (!prepared) continue;
      if (answer.name === 'noData') prepared.fields = [];
      if (answer instanceof messages.RowDescriptionMessage) prepared.fields = answer.fields;
      if (!(answer instanceof messages.DataRowMessage)) continue;
      const row: Row = {};
      answer.fields.forEach((value, i) => {
        const field = prepared.fields?.[i];
        if (field) row[field.name] = types.parseType(value, field.dataTypeID, parsers);
      });
      results.at(-1)?.push(row);
    }
    return results;
  };
  // The database mixes up the answers to steps that it gets together.
  return (...statements: Statement[]): Promise<Row[][]> => {
    const next = last.then(() => run(statements));
    last = next.catch(() => {});
    return next;
  };
}

function written(value: unknown): string | Buffer | null {
  if (value === null || value === undefined) return null;
  if (value instanceof Buffer) return value;
  if (value instanceof Date) return value.toISOString();
  if (!Array.isArray(value)) return String(value);
  const items = value.map(item => (item === null ? 'NULL' : `"${String(item).replace(/[\\"]/g, '\\$&')}"`));
  return `{${items.join()}}`;
}
