import { oneConnection, requestBody } from '#allowances.ts';
import '#platform/shared/running-node.ts';
import { setTimeout as sleep } from 'node:timers/promises';
import Fastify, { type FastifyInstance } from 'fastify';
import { WebSocketServer } from 'ws';
import { serveTime } from '#platform/shared/clock.ts';
import { allCollections } from '#platform/shared/collection.ts';
import { idsOfCall } from '#platform/shared/derived-ids.ts';
import { Failure } from '#platform/shared/failures.ts';
import { currentRunning, runWith } from '#platform/shared/running.ts';
import type { PrivateSettings, PublicSettings } from '#platform/shared/settings.ts';
import { type User, Users } from '#platform/shared/users.ts';
import { Accounts } from './accounts/accounts.ts';
import { callerAddress, isPublicAddress } from './addresses.ts';
import { Bus, type News } from './bus.ts';
import { ClientConnection } from './client-connection.ts';
import { notListening, requireFreePort } from './free-port.ts';
import './health.ts';
import { LiveEngine } from './live/engine.ts';
import { hearNotices, type Notice, noticeOf } from './live/notices.ts';
import { logFault } from './log.ts';
import { Pace } from './pace.ts';
import { atMost } from './patience.ts';
import { holdsTransaction, partitionName, type ServerRunning } from './running.ts';
import { serverParts } from './server-parts.ts';
import { brokenIndex, DatabaseAway, type Driver, isConflict, type Statement } from './store/driver.ts';
import './store/doubts.ts';
import './store/filling.ts';
import './store/spare-indexes.ts';
import { prepareTables } from './store/schema.ts';
import { ServerStore } from './store/store.ts';
import { type LockQueues, Transaction } from './store/transaction.ts';
import { Streams } from './streams.ts';

serveTime();

export interface ServerSettings {
  /** The settings that are sent to every client. */
  public: PublicSettings;
  private: PrivateSettings;
}

export interface ServerOptions {
  driver: Driver;
  settings?: Partial<ServerSettings>;
  /** The folder of all that isn't in the database, such as uploads and mails that were not sent. */
  data?: string;
  /** 0 takes any free port. */
  port?: number;
  host?: string;
}

type Binding = Partial<
  Pick<ServerRunning, 'partition' | 'customer' | 'userId' | 'newId' | 'stages' | 'meter' | 'waiting'>
> & {
  callId?: string;
};

interface TransactionOptions {
  /** The statements that are stored together with the changes, by the result of the work. */
  last?: (result: never) => Statement;
  /** Runs between the commit and the moment when others see the changes. */
  committed?: () => void;
}

/** Milliseconds for which a call waits for others' live queries whose result it has changed. */
const patienceMs = 30;

/** Milliseconds that calls have to end when the server does. */
const lastCallsMs = 5000;

/** One instance: its documents, its clients, and what runs for them. Several may live in one process. */
export class Server {
  /** For work outside transactions. */
  readonly driver: Driver;
  readonly settings: ServerSettings;
  readonly data: string;
  readonly store: ServerStore;
  readonly bus: Bus;
  readonly live: LiveEngine;
  readonly streams: Streams;
  readonly accounts = new Accounts(this);
  readonly http: FastifyInstance;
  readonly connections = new Set<ClientConnection>();
  readonly pace = new Pace();
  /** Answers of the calls that run right now. */
  readonly calls = new Map<string, Promise<string>>();
  url = '';
  readonly #database: Driver;
  readonly #lockQueues: LockQueues = new Map();
  #checking?: NodeJS.Timeout;

  constructor(options: ServerOptions) {
    this.#database = options.driver;
    this.driver = outsideTransactions(options.driver);
    this.settings = { public: {}, private: {}, ...options.settings };
    this.data = options.data ?? 'data';
    this.store = new ServerStore(this.driver);
    this.bus = new Bus(options.driver);
    this.live = new LiveEngine(({ collection, filter, fields, sort, limit }) =>
      // Clients sort the documents that they get.
      this.run(() => this.store.findVersioned(collection, filter, { fields, limit, ...(limit && { sort }) })),
    );
    // Changes have the first listener, so that those of a transaction are here before its events.
    this.bus.hear<Notice[]>('changes', all => hearNotices(this, all));
    this.bus.onMissed(() => this.live.renew());
    this.streams = new Streams(this);
    this.http = Fastify({
      // Files come as streams, which this doesn't limit.
      bodyLimit: requestBody,
      // An address may name a hundred documents.
      routerOptions: { maxParamLength: 2000 },
      forceCloseConnections: true,
      trustProxy: address => !isPublicAddress(address),
    });
  }

  async start({ port = 0, host = '127.0.0.1' }: Pick<ServerOptions, 'port' | 'host'> = {}): Promise<this> {
    await requireFreePort(port, host);
    const others = serverParts().flatMap(({ tables }) => tables ?? []);
    await prepareTables(this.driver, allCollections(), others);
    await this.bus.start();
    for (const part of serverParts()) await this.run(() => part.start?.(this));
    this.#welcomeClients();
    this.url = await this.http.listen({ port, host }).catch(error => {
      throw notListening(error, port);
    });
    return this;
  }

  async close(): Promise<void> {
    clearInterval(this.#checking);
    this.bus.stop();
    for (const part of serverParts()) await part.stop?.(this);
    this.sendAway();
    await this.http.close();
    this.live.close();
    // A message may be put off for minutes: the phone that wrote it comes back and sends it again.
    await atMost(lastCallsMs, Promise.allSettled(this.calls.values()));
    await this.driver.close();
  }

  /** Ends all connections. Clients that come back hear the server's time and settings anew. */
  sendAway(): void {
    for (const { socket } of this.connections) socket.close(1001);
  }

  /** Runs server work outside any transaction: each change in it commits by itself. */
  async run<T>(work: () => T | Promise<T>, { callId, ...binding }: Binding = {}): Promise<T> {
    const around = currentRunning() as Partial<ServerRunning> | undefined;
    const { partition = null, customer = partitionName(partition) || around?.customer || null } = binding;
    const running: ServerRunning = {
      store: this.store,
      onServer: true,
      settings: this.settings.public,
      server: this,
      waiting: around?.transaction ?? around?.waiting,
      ...binding,
      partition,
      customer,
      ...(callId && { newId: idsOfCall(callId, binding.stages?.drawn) }),
    };
    return runWith(running, async () => work());
  }

  /** Runs work that nobody waits for, such as what follows from committed changes: it can't undo them. */
  runAside(work: () => unknown): void {
    this.run(work, { waiting: undefined }).catch(error => logFault('Work that nobody waits for failed', error));
  }

  /** Runs work that happens whole or not at all; after a conflict with another transaction it runs again. */
  async transaction<T>(
    work: () => Promise<T>,
    binding: Binding = {},
    { last, committed }: TransactionOptions = {},
  ): Promise<T> {
    requireNoTransaction();
    const { stages, meter = binding.meter } = (currentRunning() ?? {}) as Partial<ServerRunning>;
    await stages?.pause?.();
    for (let tries = 1; ; tries++) {
      const transaction = new Transaction(this.#database, this.#lockQueues);
      let mayStand = false;
      let result: T;
      try {
        const within = { ...binding, transaction } as Binding;
        // Each try is one run of its own: a second transaction in it would give the call's first ids again.
        result = await this.run(async () => {
          const done = await work();
          if (meter && transaction.growth) await meter(transaction.growth);
          return done;
        }, within);
        const news = this.bus.statements(() => newsOf(transaction));
        const statements = [...news, ...(last && transaction.begun ? [last(result as never)] : [])];
        mayStand = true;
        await transaction.commit(() => this.store.remember(transaction.changes.values()), statements);
        if (news.length) this.bus.giveWord();
      } catch (error) {
        await transaction.rollback();
        // The commit may have succeeded and only its answer been lost: then this server's clients were not told.
        if (mayStand && error instanceof DatabaseAway) this.bus.missed();
        if (!isConflict(error) || tries === 8) throw explained(error);
        await sleep(Math.random() * 10 * 2 ** tries);
        continue;
      }
      committed?.();
      await this.#committed(transaction);
      return result;
    }
  }

  /** The present account. Each signed-in client subscribes to its own, so this rarely asks the database. */
  async account(userId: string): Promise<User | undefined> {
    const result = this.live.take(Users.query({ _id: userId }, { fields: 'all' }));
    try {
      await result.current();
      return result.documents[0] as User | undefined;
    } finally {
      this.live.release(result);
    }
  }

  async #committed(transaction: Transaction): Promise<void> {
    const changes = [...transaction.changes.values()];
    if (changes.length)
      await atMost(
        patienceMs,
        this.live.publish(changes).catch(error => this.#missed(error)),
      );
    for (const work of transaction.afterCommit) this.runAside(work);
  }

  /** Asks all live queries again, because some could not follow committed changes. */
  #missed(error: unknown): void {
    logFault('Changes could not be told', error);
    void this.live.renew();
  }

  #welcomeClients(): void {
    const sockets = new WebSocketServer({
      server: this.http.server,
      path: '/live',
      maxPayload: oneConnection.message,
      verifyClient: ({ req }, welcome) => {
        void this.pace.welcome(callerAddress(req)).then(() => welcome(true));
      },
      perMessageDeflate: { threshold: 4096, serverNoContextTakeover: true, clientNoContextTakeover: true },
    });
    // The WebSocket server repeats errors that `http.listen` has thrown already, such as a port in use.
    sockets.on('error', () => {});
    sockets.on('connection', (socket, request) => {
      this.connections.add(new ClientConnection(this, socket, callerAddress(request)));
    });
    this.#checking = setInterval(() => {
      for (const connection of this.connections) connection.check();
    }, 30_000).unref();
  }
}

/**
 * On the embedded store, a transaction that asks the database past itself would wait for its own end, and everybody with
 * it. On every store it fails at once.
 */
function requireNoTransaction(): void {
  if (holdsTransaction()) throw new Error('A transaction asked the database past itself: join it, or ask before it.');
}

const outsideTransactions = (driver: Driver): Driver => ({
  ...driver,
  async query(sql, values) {
    requireNoTransaction();
    return driver.query(sql, values);
  },
  async script(sql) {
    requireNoTransaction();
    return driver.script(sql);
  },
  async begin() {
    requireNoTransaction();
    return driver.begin();
  },
});

/** The news by which other servers hear of a transaction. */
function newsOf({ changes, news }: Transaction): News[] {
  return [...(changes.size ? [['changes', Array.from(changes.values(), noticeOf)] as const] : []), ...news];
}

/** The error as its caller should hear it: a broken unique index is the caller's mistake, not a fault of the server. */
function explained(error: unknown): unknown {
  const index = brokenIndex(error);
  return index ? new Failure(409, 'This already exists', { index }) : error;
}
