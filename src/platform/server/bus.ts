import { randomId } from '#platform/shared/ids.ts';
import { read, write } from '#platform/shared/wire.ts';
import { bundled } from './bundled.ts';
import { logFault } from './log.ts';
import { serverRunning } from './running.ts';
import { serverPart } from './server-parts.ts';
import { DatabaseAway, type Driver, type Statement } from './store/driver.ts';

export type News = readonly [kind: string, payload: unknown];

export interface Heard<P> {
  payload: P;
  /** Orders the news: newer than all changes of the same transaction. */
  version: number;
}

type Listener = (heard: never) => unknown;

/** The news of some transactions. */
type Bundle = readonly (readonly [version: number, news: readonly News[]])[];

/** The transactions that had ended when the news were read last, and when that was by the database's clock. */
interface Seen {
  snapshot: string;
  at: number;
}

/** Servers look for news this often without a word too: the one that wrote them may have died before it gave its word. */
const lookMs = 2000;
/** Rows are kept for at least this long. A server that has not read for longer may have missed some. */
const keptMs = 60_000;

/**
 * Rows of news appear when their transactions end, in any order. So each has the number of its transaction, and readers
 * remember which transactions had ended when they looked last.
 */
const tables = `
  CREATE TABLE IF NOT EXISTS server_news (
    xact xid8 NOT NULL DEFAULT pg_current_xact_id(), version bigint NOT NULL DEFAULT nextval('versions'),
    server text NOT NULL, body text NOT NULL);
  CREATE INDEX IF NOT EXISTS server_news_xact ON server_news (xact)`;

const seen = 'pg_current_snapshot()::text AS snapshot, (extract(epoch FROM now()) * 1000)::bigint AS at';

/**
 * The other servers' news of all transactions that have ended since the snapshot $1: those that began after it, and those
 * that were under way. The upper bound says nothing new, but without it no index is used.
 */
const unread = `
  SELECT ${seen}, (
    SELECT '[' || string_agg('[' || version || ',' || body || ']', ',' ORDER BY xact) || ']'
    FROM server_news
    WHERE server <> $2 AND (
      xact >= pg_snapshot_xmax($1::pg_snapshot) AND xact < pg_snapshot_xmax(pg_current_snapshot())
      OR xact = ANY (ARRAY(SELECT pg_snapshot_xip($1::pg_snapshot))))) AS news`;

serverPart({ name: 'news', tables });

/**
 * What one server tells all others that share its database: rows that commit with the changes of which they tell, and
 * after the commit a word that there are some. A NOTIFY inside the transactions would make the commits of all servers wait
 * for each other.
 */
export class Bus {
  /** By the sign "+" servers of the version before know that its news stand in the table. */
  readonly #name = `+${randomId()}`;
  readonly #listeners = new Map<string, Listener>();
  readonly #onMissed: ((areLost: boolean) => void)[] = [];
  /** Makes the others look for news that stand now. */
  readonly giveWord = bundled(() => this.#notify());
  readonly #look = bundled(async () => {
    const waiting = this.#waiting.splice(0);
    await this.#read();
    void this.#taken.then(() => {
      for (const goOn of waiting) goOn();
    });
  });
  /** Calls of `caughtUp` that wait for the next reading. */
  readonly #waiting: (() => void)[] = [];
  #taken: Promise<unknown> = Promise.resolve();
  #seen: Seen = { snapshot: '', at: 0 };
  #timers: NodeJS.Timeout[] = [];
  #isStopped = false;

  constructor(readonly driver: Driver) {}

  async start(): Promise<void> {
    const { driver } = this;
    if (driver.embedded) return;
    // A database that was restored elsewhere counts its transactions anew: the news in it would come again.
    await driver.query('DELETE FROM server_news WHERE xact >= pg_snapshot_xmax(pg_current_snapshot())');
    const [now] = await driver.query(`SELECT ${seen}`);
    this.#seen = now as unknown as Seen;
    await driver.listen(
      'news',
      notice => this.#heard(notice),
      () => this.missed(),
    );
    this.#timers = [setInterval(() => this.#look(), lookMs), this.#forgetOld()];
  }

  stop(): void {
    this.#isStopped = true;
    for (const timer of this.#timers) clearInterval(timer);
  }

  /**
   * Runs after news may have been missed: parts that rely on them ask the database then. `areLost` when they can't be
   * read any more; else they come late.
   */
  onMissed(listener: (areLost: boolean) => void): void {
    this.#onMissed.push(listener);
  }

  /** One listener for each kind of news. Of news that come together, those of the first listener are heard first. */
  hear<P>(kind: string, listener: (heard: readonly Heard<P>[]) => unknown): void {
    this.#listeners.set(kind, listener);
  }

  /** Ends when all that other servers have told by now is known here. */
  async caughtUp(): Promise<void> {
    if (this.driver.embedded) return;
    await new Promise<void>(resolve => {
      this.#waiting.push(resolve);
      this.#look();
    });
  }

  /** Tells the other servers news; inside a transaction they leave with its commit. */
  async tell(...news: News): Promise<void> {
    if (this.driver.embedded) return;
    const { transaction } = serverRunning();
    if (transaction) {
      await transaction.writing();
      transaction.news.push(news);
      return;
    }
    for (const { sql, values } of this.statements(() => [news])) await this.driver.query(sql, values);
    this.giveWord();
  }

  /** The statements that a transaction has to run so that its news stand with its commit. Then comes `giveWord`. */
  statements(gather: () => readonly News[]): Statement[] {
    const news = this.driver.embedded ? [] : gather();
    if (!news.length) return [];
    const body = write(news);
    return [{ sql: 'INSERT INTO server_news (server, body) VALUES ($1, $2)', values: [this.#name, body] }];
  }

  async #notify(): Promise<void> {
    // Without this word the others look by themselves: it need not wait for the disk.
    const word = `SELECT set_config('synchronous_commit', 'off', true), pg_notify('news', $1)`;
    await this.driver.query(word, [`${this.#name} []`]).catch(() => {});
  }

  #heard(notice: string): void {
    if (!notice.startsWith(`${this.#name} `)) this.#look();
  }

  async #read(): Promise<void> {
    if (this.driver.embedded) return;
    const [row] = await this.driver.query(unread, [this.#seen.snapshot, this.#name]).catch(error => {
      if (!this.#isStopped && !(error instanceof DatabaseAway)) logFault('News could not be read', error);
      return [];
    });
    if (!row || this.#isStopped) return;
    const { news, ...now } = row as unknown as Seen & { news: string | null };
    const areLost = now.at - this.#seen.at > keptMs;
    this.#seen = now;
    if (areLost) this.missed(true);
    if (news) this.#taken = Promise.all([this.#taken, this.#take(read(news) as Bundle)]).then(() => {});
  }

  async #take(bundle: Bundle): Promise<void> {
    const heard = bundle.flatMap(([version, news]) => news.map(([kind, payload]) => ({ kind, payload, version })));
    try {
      for (const [kind, listener] of this.#listeners) {
        const own = heard.filter(one => one.kind === kind);
        if (own.length) await listener(own as never);
      }
    } catch (error) {
      this.#failed(error);
    }
  }

  #failed(error: unknown): void {
    logFault('News from another server could not be used', error);
    this.missed();
  }

  /** Some news may not have been heard, here or elsewhere. */
  missed(areLost = false): void {
    this.#look();
    for (const listener of this.#onMissed) listener(areLost);
  }

  /** Removes the news of transactions that had ended a while ago. */
  #forgetOld(): NodeJS.Timeout {
    let { snapshot } = this.#seen;
    return setInterval(() => {
      this.driver
        .query('DELETE FROM server_news WHERE xact < pg_snapshot_xmin($1::pg_snapshot)', [snapshot])
        .catch(() => {});
      snapshot = this.#seen.snapshot;
    }, keptMs);
  }
}
