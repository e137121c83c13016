import type { WebSocket } from 'ws';
import { oneConnection } from '#allowances.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure, failureOf } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import {
  type ClientFrame,
  oldestVersion,
  outdated,
  protocolVersion,
  type ServerFrame,
} from '#platform/shared/protocol.ts';
import { CallOrder } from './call-order.ts';
import { answerCall } from './calls.ts';
import { type Doer, Inbox } from './inbox.ts';
import { Frame, type LiveResult, type Watcher } from './live/result.ts';
import { type Receiver, Subscription } from './live/subscription.ts';
import { logFault } from './log.ts';
import { longestHold, Outbox } from './outbox.ts';
import { Line } from './pace.ts';
import { atMost } from './patience.ts';
import type { Server } from './server.ts';
import { DatabaseAway } from './store/driver.ts';

/** One client's line to the server: who is signed in, what is subscribed, and what each frame asks for. */
export class ClientConnection implements Receiver, Watcher, Doer {
  readonly id = randomId();
  userId: string | null = null;
  /** The login by which this line is signed in, or is about to be. */
  login?: string;
  /** Names the client's browser, whoever is signed in there. */
  browser: readonly string[] = [];
  #greeted = false;
  #alive = true;
  /** Calls that run right now. */
  running = 0;
  readonly inbox: Inbox;
  readonly outbox: Outbox;
  readonly #order: CallOrder;
  readonly #subscriptions = new Map<string, Subscription>();
  readonly #needed = new Map<LiveResult, number>();
  /** Publications that are being asked, and those that wait for it. */
  #asked = 0;
  readonly #toAsk: (() => void)[] = [];

  constructor(
    readonly server: Server,
    readonly socket: WebSocket,
    readonly address: string,
  ) {
    this.inbox = new Inbox(socket, Line.welcome(server.pace, address), this);
    this.outbox = new Outbox(socket, () => {
      for (const subscription of this.#subscriptions.values()) subscription.catchUp();
    });
    this.#order = new CallOrder(
      () => this.inbox.stopReading(),
      error => this.#failed(error),
    );
    socket.on('message', (data, isBinary) => {
      this.#alive = true;
      if (!isBinary && Buffer.isBuffer(data)) this.inbox.hear(data);
    });
    socket.on('pong', () => {
      this.#alive = true;
    });
    socket.on('error', () => socket.terminate());
    socket.on('close', () => this.#closed());
  }

  /** Called now and then: a line that stays silent for a whole round is dead. */
  check(): void {
    if (!this.#alive) return this.socket.terminate();
    this.#alive = false;
    this.socket.ping();
  }

  send(frame: ServerFrame): void {
    this.changed(Frame.of(frame));
  }

  changed(frame: Frame): void {
    this.outbox.add(frame);
  }

  need(result: LiveResult): void {
    const users = this.#needed.get(result) ?? 0;
    this.#needed.set(result, users + 1);
    if (users) return;
    result.watchers.add(this);
    for (const frame of result.whole) this.changed(frame);
  }

  leave(result: LiveResult): void {
    const users = (this.#needed.get(result) ?? 1) - 1;
    if (users) {
      this.#needed.set(result, users);
      return;
    }
    this.#needed.delete(result);
    result.watchers.delete(this);
    this.outbox.forget(result.id);
    this.send({ kind: 'forget', query: result.id });
  }

  ready(id: string, queries: string[], forAll: boolean): void {
    this.send({ kind: 'ready', id, queries, ...(forAll && { forAll }) });
  }

  ended(id: string, error: unknown): void {
    this.#subscriptions.delete(id);
    const failure = this.#failureOf(error);
    if (failure) this.send({ kind: 'ended', id, code: failure.code, reason: failure.reason });
  }

  /** Everything that depends on who is signed in is asked anew; the client hears of both in one message. */
  async signedIn(userId: string | null, login?: string): Promise<void> {
    this.login = login;
    if (userId === this.userId) return;
    this.userId = userId;
    const release = this.outbox.hold();
    for (const subscription of this.#subscriptions.values()) void subscription.ask();
    await this.caughtUp();
    if (this.userId === userId) this.send({ kind: 'user', userId });
    release();
  }

  /**
   * Ends when the screens of this client are up to date with what its publications are being asked right now. One that
   * takes very long, or changes again and again, doesn't keep everything else back.
   */
  async caughtUp(): Promise<void> {
    await atMost(longestHold, this.#shown([...this.#subscriptions.values()]));
  }

  async #shown(subscriptions: readonly Subscription[]): Promise<void> {
    await Promise.allSettled(subscriptions.flatMap(one => one.catchUp()));
    await Promise.allSettled(subscriptions.flatMap(({ asked, isShown }) => (asked && isShown ? asked : [])));
  }

  /** The reader may have lost a right just now: changes that came together with that don't leave before the answer. */
  asksAgain(): void {
    const release = this.outbox.hold();
    void this.caughtUp().then(release);
  }

  async asking<T>(work: () => Promise<T>): Promise<T> {
    if (this.#asked === oneConnection.asked) await new Promise<void>(goOn => this.#toAsk.push(goOn));
    else this.#asked++;
    try {
      return await this.inbox.paced(work);
    } finally {
      const next = this.#toAsk.shift();
      if (next) next();
      else this.#asked--;
    }
  }

  take(frames: readonly ClientFrame[]): Promise<unknown> {
    for (const frame of frames) this.#take(frame);
    return this.#order.done;
  }

  #take(frame: ClientFrame): void {
    // A ping is a sign of life, which nothing keeps back.
    if (frame.kind === 'ping') return this.socket.send(`[{"kind":"pong","now":${serverNow()}}]`);
    // Whatever comes first, nothing is answered before it is known who asks.
    if (!this.#greeted && frame.kind !== 'hello') return this.socket.close(1008, 'Say hello first');
    switch (frame.kind) {
      case 'hello':
        if (this.#greeted) return;
        if (frame.version < oldestVersion) return this.socket.close(outdated, 'Load this page anew');
        // While servers are updated one by one, a new page finds a new one at one of its next tries.
        if (frame.version > protocolVersion) return this.socket.close(1013, 'Try again');
        this.#greeted = true;
        this.browser = [frame.browser]
          .flat()
          .filter(secret => typeof secret === 'string')
          .slice(0, oneConnection.browserSecrets)
          .map(secret => this.server.accounts.nameOf(secret));
        this.inbox.isResuming = !!frame.token;
        this.#order.identify(() =>
          this.inbox.paced(() => this.#greet(frame.token)).finally(() => this.inbox.hearUnread()),
        );
        break;
      case 'call':
        this.#order.next(() => this.inbox.rested.then(() => answerCall(this, frame)));
        break;
      case 'login':
        this.#order.identify(() => this.inbox.paced(() => this.#signIn(frame)));
        break;
      case 'logout':
        this.#order.identify(() => this.#logout(frame.id));
        break;
      case 'subscribe':
        this.#order.whenKnown(async () => {
          await this.inbox.rested;
          if (this.#subscriptions.has(frame.id) || this.socket.readyState !== this.socket.OPEN) return;
          if (this.#subscriptions.size === oneConnection.subscriptions)
            return this.socket.close(1008, 'Too many subscriptions');
          const subscription = new Subscription(
            this.server,
            this,
            frame.id,
            frame.publication,
            frame.args,
            frame.again,
          );
          this.#subscriptions.set(frame.id, subscription);
          void subscription.ask();
        });
        break;
      case 'unsubscribe':
        this.#order.whenKnown(() => {
          this.#subscriptions.get(frame.id)?.stop();
          this.#subscriptions.delete(frame.id);
        });
        break;
      case 'listen': {
        // Calls that come afterwards wait: a client that listens and then asks what it missed gets all there is.
        const listening = this.#order.whenKnown(() =>
          this.inbox.paced(() => this.server.streams.listen(this, frame.stream, frame.event)),
        );
        this.#order.next(() => listening);
        break;
      }
      case 'unlisten':
        this.#order.whenKnown(() => this.server.streams.unlisten(this, frame.stream, frame.event));
    }
  }

  async #greet(token: string | undefined): Promise<void> {
    const { accounts, settings } = this.server;
    if (token) {
      this.login = accounts.nameOf(token);
      const userId = await accounts.resume(token, this.address).catch(error => {
        // A wrong answer would sign the client out, and its next requests would run as nobody's.
        this.#giveUp();
        throw error;
      });
      // The login may have ended meanwhile.
      if (userId && this.login) this.userId = userId;
      else this.login = undefined;
    }
    this.send({ kind: 'welcome', now: serverNow(), settings: settings.public, userId: this.userId });
  }

  async #signIn({ id, method, args }: ClientFrame & { kind: 'login' }): Promise<void> {
    const release = this.outbox.hold();
    try {
      const { accounts } = this.server;
      const login = await accounts.login(method, args, this.address, id);
      const loginId = accounts.nameOf(login.token);
      await this.signedIn(login.userId, loginId);
      // A new password may have ended the login before this line was known to use it.
      if (!(await accounts.isHeld(loginId))) {
        await this.signedIn(null);
        throw new Failure(403, 'Token expired');
      }
      this.send({ kind: 'answer', id, value: login });
    } catch (error) {
      if (!(error instanceof Failure)) logFault('A login failed', error, { method });
      this.refuse(id, error);
    } finally {
      release();
    }
  }

  async #logout(id: string): Promise<void> {
    if (this.login) await this.server.accounts.logout(this.login);
    await this.signedIn(null);
    await this.caughtUp();
    this.send({ kind: 'answer', id, value: null });
  }

  refuse(id: string, error: unknown): void {
    const failure = this.#failureOf(error);
    if (!failure) return;
    const { code, reason, details } = failure;
    this.send({ kind: 'refusal', id, code, reason, ...(details !== undefined && { details }) });
  }

  /** Closes the line without an answer, so that the client comes back and asks again. */
  #giveUp(): void {
    this.#order.giveUp();
    this.socket.close(1011);
  }

  /** The failure to tell the client, which must not take a database that is away for a refusal. */
  #failureOf(error: unknown): Failure | undefined {
    if (!(error instanceof DatabaseAway)) return failureOf(error);
    this.#giveUp();
    return undefined;
  }

  #failed(error: unknown): void {
    logFault('A connection failed', error);
    if (error instanceof DatabaseAway) this.#giveUp();
  }

  #closed(): void {
    for (const subscription of this.#subscriptions.values()) subscription.stop();
    this.#subscriptions.clear();
    this.server.streams.left(this);
    this.server.connections.delete(this);
  }
}
