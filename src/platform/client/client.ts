import { observable, runInAction } from 'mobx';
import { isSame } from '#platform/shared/changes.ts';
import { setServerNow } from '#platform/shared/clock.ts';
import type { Collection, LiveDocuments } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { randomId } from '#platform/shared/ids.ts';
import { type Operation, operationNamed } from '#platform/shared/operation.ts';
import { type ClientFrame, livePath, protocolVersion, type ServerFrame } from '#platform/shared/protocol.ts';
import type { Wanted } from '#platform/shared/publications.ts';
import type { PublicSettings } from '#platform/shared/settings.ts';
import type { User } from '#platform/shared/users.ts';
import { read, write } from '#platform/shared/wire.ts';
import { BrowserSecrets } from './browser-secrets.ts';
import { Connection, type SocketClass } from './connection.ts';
import { Listeners } from './listeners.ts';
import { type KeptLogin, Login } from './login.ts';
import { Replica } from './replica.ts';
import { type LeftRequest, Requests } from './requests.ts';
import { ClientState } from './state.ts';
import { memoryStorage, Store, type WebStorage } from './storage.ts';
import { SyncedStream } from './streams.ts';
import { type Subscription, SubscriptionList, Subscriptions } from './subscriptions.ts';
import { wayToServer } from './way-to-server.ts';

const handover = 'handover';

/** What a page leaves to the one that is loaded in its place. */
interface Handover {
  /** The version of the protocol that the server no longer understands. */
  readonly version?: number;
  /** Builds whose files the server no longer has, and files that failed: each has the page loaded anew once. */
  readonly builds?: readonly string[];
  readonly login?: KeptLogin;
  readonly requests: readonly LeftRequest[];
}

/** The id of a call that counts once. One that is worth nothing later fails as `isOverdue` when it can't leave in time. */
export type CallId = string | { id: string; until: number };

export interface ClientOptions {
  /** The server's web address. */
  url: string;
  /** Where the login and lasting state are kept; without it they end with the client. */
  storage?: WebStorage;
  /** What a page leaves to the one that is loaded in its place. */
  tab?: WebStorage;
  /** Loads the page anew. */
  reload?(): void;
  WebSocket?: SocketClass;
}

/** One phone or page: its connection, the data that it holds, who is signed in on it, and its state. */
export class Client {
  readonly connection: Connection;
  readonly state: ClientState;
  readonly #login: Login;
  readonly #replica = new Replica();
  readonly #requests = new Requests(frame => this.connection.send(frame));
  readonly #subscriptions = new Subscriptions(this.#replica, frame => this.connection.send(frame));
  readonly #streams = new Map<string, SyncedStream>();
  readonly #onReconnect = new Listeners();
  readonly #settings = observable.box<PublicSettings>({}, { deep: false, equals: isSame });
  #wasConnected = false;
  readonly #tab: Store;
  readonly #browser: BrowserSecrets;
  /** Loading the page anew has brought the same build: once more would do the same. */
  readonly #isStuck: boolean;
  readonly #reasons: readonly string[];
  #greetedAt = 0;

  constructor(readonly options: ClientOptions) {
    const address = new URL(livePath, options.url);
    address.protocol = address.protocol.replace('http', 'ws');
    this.connection = new Connection(address.href, options.WebSocket ?? WebSocket, {
      greeting: () => this.#greeting(),
      received: text => this.#received(text),
      disconnected: wasRefused => this.#disconnected(wasRefused),
      outdated: () => {
        if (!this.#isStuck) this.#makeWay({ version: protocolVersion });
      },
      wayToServer: within => wayToServer(options.url, within),
    });
    this.#tab = new Store(options.tab ?? memoryStorage());
    this.#browser = new BrowserSecrets(options.storage && new Store(options.storage));
    const left = this.#tab.get(handover) as Handover | undefined;
    this.#tab.set(handover, undefined);
    this.#isStuck = left?.version === protocolVersion;
    this.#reasons = left?.builds ?? [];
    const store = new Store(options.storage ?? memoryStorage());
    this.state = new ClientState(store, () => this.userId);
    this.#login = new Login({
      store,
      state: this.state,
      replica: this.#replica,
      requests: this.#requests,
      subscriptions: this.#subscriptions,
      left: left?.login,
    });
    for (const request of left?.requests ?? []) {
      if (request.kind === 'logout') this.logout();
      else this.#requests.takeOver(request);
    }
  }

  /** The server's public settings. Observed, as are all that can be read here. */
  get settings(): Readonly<PublicSettings> {
    return this.#settings.get();
  }

  live<T extends Document>(collection: Collection<T>): LiveDocuments<T> {
    return this.#replica.collection(collection.name) as unknown as LiveDocuments<T>;
  }

  /** Gives the answer when the replica holds what the operation changed. Without a connection the call waits. */
  call<Args extends unknown[], R>(operation: Operation<Args, R>, ...args: Args): Promise<R> {
    return this.#call(operation as unknown as Operation, args) as Promise<R>;
  }

  /**
   * A call with an id of the caller's own, for what has to outlive the page: made again within a day, by the same user,
   * it changes nothing more and gives the first answer.
   */
  callOnce<Args extends unknown[], R>(callId: CallId, operation: Operation<Args, R>, ...args: Args): Promise<R> {
    const { id, until } = typeof callId === 'string' ? { id: callId } : callId;
    return this.#call(operation as unknown as Operation, args, { id, again: true }, until) as Promise<R>;
  }

  callByName(name: string, ...args: unknown[]): Promise<unknown> {
    return this.#call(operationNamed(name) ?? { operationName: name, options: {} }, args);
  }

  subscribe(wanted: Wanted): Subscription {
    return this.#subscriptions.subscribe(wanted);
  }

  /** Subscriptions that are wanted together and exchanged as a list. */
  subscriptionList(): SubscriptionList {
    return new SubscriptionList(wanted => this.subscribe(wanted));
  }

  /** Keeps the subscriptions that the function names, and asks it again whenever something changes that it read. */
  subscribeAll(wanted: () => readonly Wanted[]): SubscriptionList {
    const list = this.subscriptionList();
    list.follow(wanted);
    return list;
  }

  /** The one stream of this name. */
  stream(name: string): SyncedStream {
    let stream = this.#streams.get(name);
    if (!stream) {
      const onReconnect = (listener: () => unknown) => this.onReconnect(listener);
      stream = new SyncedStream(name, frame => this.connection.send(frame), onReconnect);
      this.#streams.set(name, stream);
    }
    return stream;
  }

  /** Calls the listener whenever a lost connection is back, and gives the function that ends that. */
  onReconnect(listener: () => unknown): () => void {
    return this.#onReconnect.add(listener);
  }

  get userId(): string | null {
    return this.#login.userId;
  }

  /** The signed-in user's account. */
  get user(): User | undefined {
    return this.#login.user;
  }

  /** The token that signs this login in elsewhere, or here again. */
  get loginToken(): string | undefined {
    return this.#login.token;
  }

  /** A login is under way: a new one, or a kept one that is being resumed. */
  get loggingIn(): boolean {
    return this.#login.loggingIn;
  }

  /** Signs in by one of the server's methods. Ends when the account is here. */
  login(method: string, args: unknown): Promise<void> {
    return this.#login.login(method, args);
  }

  /** `user` is a user name or an e-mail address. */
  loginWithPassword(user: string, password: string): Promise<void> {
    return this.login('password', { user, password });
  }

  loginWithToken(token: string): Promise<void> {
    return this.login('token', { token });
  }

  logout(): void {
    this.#login.logout();
  }

  onLogin(listener: () => unknown): () => void {
    return this.#login.onLogin(listener);
  }

  onLogout(listener: () => unknown): () => void {
    return this.#login.onLogout(listener);
  }

  /** A client of another server, signed in by the same token. Close it when it has done its work. */
  connectTo(url: string): Client {
    const storage = memoryStorage();
    const store = new Store(storage);
    this.#login.copyTo(store);
    this.#browser.copyTo(store);
    return new Client({ ...this.options, url, storage, tab: undefined });
  }

  /** Loads the page anew, once for each reason, or because somebody asks for it. False when it stays as it is. */
  loadAnew(reason?: string): boolean {
    if (reason === undefined) return this.#makeWay({ builds: this.#reasons });
    return !this.#reasons.includes(reason) && this.#makeWay({ builds: [...this.#reasons, reason] });
  }

  /** Ends the connection for good. Calls that wait get no answer. */
  close(): void {
    this.connection.close();
  }

  async #call(
    operation: Pick<Operation, 'operationName' | 'options'> & Partial<Operation>,
    args: unknown[],
    identity: { id: string; again?: true } = { id: randomId() },
    until?: number,
  ): Promise<unknown> {
    const { id } = identity;
    const { operationName, options, provisional, schemas } = operation;
    // A server of the version before refuses an argument that is new since, unless it is left out.
    while (args.length && args.at(-1) === undefined) args.pop();
    this.#browser.keep();
    const answered = this.#requests.make(
      { kind: 'call', ...identity, operation: operationName, args },
      { sendOnce: options.sendOnce, until },
    );
    if (provisional && schemas) {
      const call = {
        id,
        userId: this.userId,
        settings: this.settings,
        // Copied as they reach the server: the caller may go on to change its own.
        args: read(write(args)) as unknown[],
        schemas,
        body: provisional,
        answered,
        isWaiting: () => this.#requests.isWaiting(id),
      };
      // Players make no calls that run provisionally, and their phones needn't load what runs them.
      import('./provisional.ts').then(
        ({ runProvisionally }) => runProvisionally(this.#replica, call),
        () => undefined,
      );
    }
    return answered;
  }

  /** Leaves the login, and the calls that wait, to the next page in this tab. False where the browser keeps nothing. */
  handOver(why: Pick<Handover, 'version' | 'builds'> = { builds: this.#reasons }): boolean {
    if (!this.options.tab) return false;
    return this.#tab.set(handover, { ...why, login: this.#login.known, requests: this.#requests.left() });
  }

  /** Loads the page anew, with a build that suits the server, unless calls would be lost by that. */
  #makeWay(why: Pick<Handover, 'version' | 'builds'>): boolean {
    if (!this.options.reload || !this.handOver(why)) return false;
    this.options.reload();
    return true;
  }

  #greeting(): string[] {
    this.#greetedAt = performance.now();
    for (const call of this.#requests.dropOverdue()) this.#replica.dropLayer(call);
    const browser = this.#browser.keep();
    return [
      write({
        kind: 'hello',
        version: protocolVersion,
        token: this.#login.token,
        ...(browser.length > 0 && { browser }),
      } satisfies ClientFrame),
      ...this.#subscriptions.resume(),
      ...this.#listening(),
      ...this.#requests.resume(),
    ];
  }

  /** The frames that ask for events, once for each new connection and user: who may listen depends on both. */
  #listening(): string[] {
    return [...this.#streams.values()].flatMap(stream => stream.resume());
  }

  /** Shows all that one message brings at once, then tells those who wait for it. */
  #received(text: string): void {
    const afterwards: (() => void)[] = [];
    runInAction(() => {
      for (const frame of read(text) as ServerFrame[]) {
        const then = this.#take(frame);
        if (then) afterwards.push(then);
      }
      this.#replica.show();
    });
    for (const then of afterwards) then();
  }

  #take(frame: ServerFrame): (() => void) | undefined {
    switch (frame.kind) {
      case 'welcome': {
        const isBack = this.#wasConnected;
        this.#wasConnected = true;
        this.connection.established();
        if (frame.userId !== this.userId) this.#subscriptions.startAnew();
        setServerNow(frame.now, performance.now() - this.#greetedAt);
        this.#settings.set(frame.settings);
        return () => {
          this.#login.told(frame.userId);
          if (isBack) this.#onReconnect.tell();
        };
      }
      case 'pong':
        if (frame.now) setServerNow(frame.now, this.connection.answerTook());
        return;
      case 'user':
        this.#subscriptions.userChanged();
        for (const frame of this.#listening()) this.connection.send(frame);
        return () => this.#login.told(frame.userId);
      case 'answer':
      case 'refusal':
        this.#replica.dropLayer(frame.id);
        return () => this.#requests.settle(frame);
      case 'result':
      case 'change':
      case 'forget':
        this.#replica.take(frame);
        return;
      case 'ready':
      case 'ended':
        this.#subscriptions.take(frame);
        return;
      case 'event':
        return () => this.#streams.get(frame.stream)?.take(frame);
    }
  }

  #disconnected(wasRefused: boolean): void {
    for (const call of this.#requests.disconnected(wasRefused)) this.#replica.dropLayer(call);
    this.#replica.disconnected();
    this.#subscriptions.disconnected();
  }
}

export const createClient = (options: ClientOptions): Client => new Client(options);
