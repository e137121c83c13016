import { mkdirSync } from 'node:fs';
import { messages, PGlite, types } from '@electric-sql/pglite';
import { serialize } from 'pg-protocol';
import type { Driver, Row, Statement } from './driver.ts';

const asText = (value: string) => value;
// json and jsonb stay text: the store reads them itself.
const parsers = { [types.JSON]: asText, [types.JSONB]: asText, [types.INT8]: Number };

/** PostgreSQL inside this process, with its files in a folder, or in memory (from a dump, which is quicker). */
export async function openEmbedded(
  source: { folder: string } | { dump?: Blob },
): Promise<Driver & { dump(): Promise<Blob> }> {
  if ('folder' in source) mkdirSync(source.folder, { recursive: true });
  const database = await PGlite.create({
    ...('folder' in source ? { dataDir: source.folder } : { loadDataDir: source.dump }),
  });
  const run = preparedStatements(database);

  // A transaction has the database for itself; whoever comes meanwhile waits in line.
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

  return {
    embedded: true,
    query: (sql, values) => alone(async () => (await run(statement(sql, values)))[0] ?? []),
    script: sql =>
      alone(async () => {
        await database.exec(sql);
      }),
    async begin() {
      const done = await enterQueue();
      // Each step costs as much as a small query: what nobody waits for goes along with the next one, or with the end.
      const waiting: { statement: Statement; received: (rows: Row[]) => void }[] = [];
      let begun = false;
      const all = async (first: readonly Statement[], ...statements: Statement[]): Promise<Row[]> => {
        const sent = waiting.splice(0);
        const rows = await run(...first, ...sent.map(one => one.statement), ...statements);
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
          // What leaves in one step happens whole or not at all by itself.
          if (begun) await all([], ...last, statement('COMMIT'));
          else if (waiting.length || last.length) await all([], ...last);
          stored();
          done();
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
    close: () => alone(() => database.close()),
    dump: () => database.dumpDataDir('none') as Promise<Blob>,
  };
}

const statement = (sql: string, values: readonly unknown[] = []): Statement => ({ sql, values });

interface Prepared {
  name: string;
  /** What its rows consist of, once it has been asked. */
  fields?: messages.RowDescriptionMessage['fields'];
}

/** Prepares each statement once, and takes several in one step. Gives the rows of each. */
function preparedStatements(database: PGlite) {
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
    const { messages: answers } = await database.execProtocol(Buffer.concat([...steps, sync()]));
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

function written(value: unknown): string | null {
  if (value === null || value === undefined) return null;
  if (value instanceof Date) return value.toISOString();
  if (!Array.isArray(value)) return String(value);
  const items = value.map(item => (item === null ? 'NULL' : `"${String(item).replace(/[\\"]/g, '\\$&')}"`));
  return `{${items.join()}}`;
}
