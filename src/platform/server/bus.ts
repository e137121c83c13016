import { randomId } from '#platform/shared/ids.ts';
import { read, write } from '#platform/shared/wire.ts';
import { logFault } from './log.ts';
import { serverPart } from './parts.ts';
import type { Driver, Queryable, Statement } from './store/driver.ts';

export type News = readonly [kind: string, payload: unknown];
type Listener = (payload: never) => unknown;

/** A notice of the database carries less than 8000 bytes; longer news stand in a table for a minute. */
const longest = 7500;

serverPart({
  name: 'news',
  tables: 'CREATE TABLE IF NOT EXISTS news (id text PRIMARY KEY, body text, at timestamptz DEFAULT now())',
});

/** What one instance tells all others that share its database. Told inside a transaction, it leaves with the commit. */
export class Bus {
  readonly #instance = randomId();
  readonly #listeners = new Map<string, Listener>();
  readonly #onMissed: (() => void)[] = [];

  constructor(readonly driver: Driver) {}

  async start(): Promise<void> {
    if (this.driver.embedded) return;
    await this.driver.listen(
      'news',
      notice => this.#hear(notice),
      () => this.#missed(),
    );
  }

  /** Runs after news may have been missed: whoever relies on them looks for itself then. */
  onMissed(listener: () => void): void {
    this.#onMissed.push(listener);
  }

  /** One listener for each kind of news. */
  hear<P>(kind: string, listener: (payload: P) => unknown): void {
    this.#listeners.set(kind, listener);
  }

  async tell(database: Queryable, ...news: News): Promise<void> {
    for (const { sql, values } of this.statements(() => [news])) await database.query(sql, values);
  }

  /** What has to run in a transaction so that its commit tells the news. Who is alone isn't asked for any. */
  statements(gather: () => readonly News[]): Statement[] {
    const news = this.driver.embedded ? [] : gather();
    if (!news.length) return [];
    const body = write(news);
    const notify = (text: string) => ({ sql: `SELECT pg_notify('news', $1)`, values: [`${this.#instance} ${text}`] });
    if (Buffer.byteLength(body) <= longest) return [notify(body)];
    const id = randomId();
    return [
      { sql: `DELETE FROM news WHERE at < now() - interval '60 seconds'`, values: [] },
      { sql: 'INSERT INTO news (id, body) VALUES ($1, $2)', values: [id, body] },
      notify(id),
    ];
  }

  async #hear(notice: string): Promise<void> {
    const from = notice.slice(0, notice.indexOf(' '));
    if (from === this.#instance) return;
    let body = notice.slice(from.length + 1);
    try {
      if (!body.startsWith('[')) {
        const [row] = await this.driver.query('SELECT body FROM news WHERE id = $1', [body]);
        if (!row) throw new Error('They were heard too late to be read.');
        body = row.body as string;
      }
      for (const [kind, payload] of read(body) as News[]) await this.#listeners.get(kind)?.(payload as never);
    } catch (error) {
      logFault('News from another instance could not be used', error);
      this.#missed();
    }
  }

  #missed(): void {
    for (const listener of this.#onMissed) listener();
  }
}
