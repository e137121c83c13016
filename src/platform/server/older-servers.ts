import { randomId } from '#platform/shared/ids.ts';
import type { Driver, Statement } from './store/driver.ts';

/**
 * Servers of the version before, for as long as servers are updated one by one. They tell each change by a notice that
 * commits with it, and don't read rows of news. Remove this file when no such server can be running any more.
 */

/** The table in which older servers put news that are too long for a notice. */
export const olderTables =
  'CREATE TABLE IF NOT EXISTS news (id text PRIMARY KEY, body text, at timestamptz DEFAULT now())';

/** A notice of the database carries less than 8000 bytes. */
const longest = 7500;

const notify = (server: string, text: string): Statement => ({
  sql: `SELECT pg_notify('news', $1)`,
  values: [`${server} ${text}`],
});

/** Older servers' connections to the database have no name, and the one that hears the notices asks nothing else. */
export async function areOlderServersHere(driver: Driver): Promise<boolean> {
  const rows = await driver.query(
    `SELECT FROM pg_stat_activity
     WHERE datname = current_database() AND application_name = '' AND query IN ('LISTEN "news"', 'SELECT 1') LIMIT 1`,
  );
  return rows.length > 0;
}

export function noticesForOlder(server: string, body: string): Statement[] {
  if (Buffer.byteLength(body) <= longest) return [notify(server, body)];
  const id = randomId();
  return [
    { sql: `DELETE FROM news WHERE at < now() - interval '60 seconds'`, values: [] },
    { sql: 'INSERT INTO news (id, body) VALUES ($1, $2)', values: [id, body] },
    notify(server, id),
  ];
}

/** Long news that can't be found make an older server look for itself at everything that it may have missed. */
export const makeOlderLook = (server: string): Statement => notify(server, 'missed');

export async function bodyFromOlder(driver: Driver, text: string): Promise<string> {
  if (text.startsWith('[')) return text;
  const [row] = await driver.query('SELECT body FROM news WHERE id = $1', [text]);
  if (!row) throw new Error('They were heard too late to be read.');
  return row.body as string;
}
