import { setTimeout as sleep } from 'node:timers/promises';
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
import { read } from '#platform/shared/wire.ts';
import { answerCall } from './calls.ts';
import { isClientFrame } from './frames.ts';
import { Frame, type LiveResult, type Watcher } from './live/result.ts';
import { type Receiver, Subscription } from './live/subscription.ts';
import { logFault } from './log.ts';
import { Line, type PieceOfWork } from './pace.ts';
import { atMost } from './patience.ts';
import type { Server } from './server.ts';
import { passed } from './steady-clock.ts';
import { DatabaseAway } from './store/driver.ts';

/** Milliseconds for which changes, answers and events wait for publications that are asked again. */
const longestHold = 5000;

/** Beyond this length a message leaves without the further documents of a long result. */
const longMessage = 1_000_000;

/** Milliseconds for which documents are written before others have their turn. */
const writingMs = 3;

/** One client's line to the server. What happens in one tick leaves as one message, which the client applies at once. */
export class ClientConnection implements Receiver, Watcher {
  readonly id = randomId();
  userId: string | null = null;
  /** The login by which this line is signed in, or is about to be. */
  login?: string;
  #greeted = false;
  #alive = true;
  #held = 0;
  #heldSince = 0;
  #outbox: Frame[] = [];
  /** A message is about to leave, or on its way: what comes now goes with the next one. */
  #isSending = false;
  #calls: Promise<unknown> = Promise.resolve();
  #toDo = 0;
  #identified: Promise<unknown> = Promise.resolve();
  /** The login that `hello` brought is being looked up. */
  #isResuming = false;
  #unread: Buffer[] = [];
  #undone = 0;
  #stops = 0;
  #goOn = () => {};
  /** Calls that run right now. */
  running = 0;
  /** A request got no answer: it comes again on another line, and what follows it comes after it. */
  #isGivenUp = false;
  readonly #line: Line;
  #rested: Promise<unknown> = Promise.resolve();
  #restsUntil = 0;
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
    this.#line = Line.welcome(server.pace, address);
    socket.on('message', (data, isBinary) => {
      this.#alive = true;
      if (!isBinary && Buffer.isBuffer(data)) this.#hear(data);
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
    this.#outbox.push(frame);
    if (this.#outbox.length > oneConnection.unsentMessages) return this.socket.terminate();
    if (!this.#isSending && !this.#isHeld) this.#flushSoon();
  }

  get #isHeld(): boolean {
    return this.#held > 0 && passed() < this.#heldSince + longestHold;
  }

  /**
   * Keeps all messages back, so that an answer and the changes before it leave as one, until what it gives is called.
   */
  hold(): () => void {
    if (!this.#held++) this.#heldSince = passed();
    return () => {
      if (--this.#held === 0 && !this.#isSending) this.#flush();
    };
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
    // A frame that waits here may no longer be meant for this client.
    this.#outbox = this.#outbox.filter(({ query }) => query !== result.id);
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
    const release = this.hold();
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
    const subscriptions = [...this.#subscriptions.values()];
    const behind = subscriptions.flatMap(subscription => subscription.behind);
    if (behind.length) await atMost(longestHold, Promise.all(behind));
    const asked = subscriptions.flatMap(({ asked, isShown }) => (asked && isShown ? asked : []));
    if (asked.length) await atMost(longestHold, Promise.all(asked));
  }

  /** The reader may have lost a right just now: changes that came together with that don't leave before the answer. */
  asksAgain(): void {
    const release = this.hold();
    void this.caughtUp().then(release);
  }

  async asking<T>(work: () => Promise<T>): Promise<T> {
    if (this.#asked === oneConnection.asked) await new Promise<void>(goOn => this.#toAsk.push(goOn));
    else this.#asked++;
    try {
      return await this.#paced(work);
    } finally {
      const next = this.#toAsk.shift();
      if (next) next();
      else this.#asked--;
    }
  }

  #flushSoon(): void {
    this.#isSending = true;
    setImmediate(() => {
      this.#isSending = false;
      if (!this.#isHeld) this.#flush();
    });
  }

  #flush(): void {
    try {
      this.#sendWaiting();
    } catch (error) {
      // Nobody waits for this message: the fault would end the server for everybody.
      logFault('A message can not be written', error);
      this.socket.terminate();
    }
  }

  /** A long result leaves in several messages, one after another, and others have their turn in between. */
  #sendWaiting(): void {
    if (!this.#outbox.length || this.socket.readyState !== this.socket.OPEN) return;
    if (this.socket.bufferedAmount > oneConnection.unsentBytes) return this.socket.terminate();
    const began = performance.now();
    let count = 0;
    let length = 0;
    let isLong = false;
    for (const { text, isPart } of this.#outbox) {
      count++;
      length += text.length;
      if (!isPart) continue;
      isLong = length > longMessage;
      if (isLong) break;
      // Frames that are written by now are there at the next turn.
      if (performance.now() - began > writingMs) return this.#flushSoon();
    }
    const frames = this.#outbox.splice(0, count);
    const [first] = frames;
    const message = frames.length === 1 && first ? first.message : `[${frames.map(frame => frame.text).join()}]`;
    if (!isLong) return this.socket.send(message, { binary: false });
    this.#isSending = true;
    this.socket.send(message, { binary: false }, () => this.#flushSoon());
  }

  /** Reads no more from this client until the function that it gives is called. */
  #stopReading(): () => void {
    if (this.#stops++ === 0) this.socket.pause();
    return () => {
      if (--this.#stops === 0) this.socket.resume();
    };
  }

  /** A long message needs a login. It waits for the one that `hello` brought, and so does what follows it. */
  #hear(data: Buffer): void {
    this.#line.received(data.length, this.userId);
    const isWelcome = data.length <= oneConnection.messageOfStranger || this.userId;
    if (!this.#unread.length && isWelcome) return this.#receive(data);
    this.#unread.push(data);
    const size = this.#unread.reduce((sum, { length }) => sum + length, 0);
    if (!this.#isResuming || size > oneConnection.unread) this.socket.close(1009, 'Too long');
  }

  #hearUnread(): void {
    this.#isResuming = false;
    for (const data of this.#unread.splice(0)) this.#hear(data);
  }

  /** Begins work for this client. After much of it nothing more is done for a while: between its steps, too. */
  work(): { pause(): Promise<void>; idle(turn: Promise<void>): Promise<void>; end(): void } {
    let piece: PieceOfWork | undefined = this.#line.begin();
    let isOver = false;
    const stop = () => {
      piece?.end(this.userId);
      piece = undefined;
      this.#rest();
    };
    const goOnAfter = async (wait: () => Promise<unknown>) => {
      stop();
      await wait();
      // Steps may run side by side.
      if (!isOver) piece ??= this.#line.begin();
    };
    return {
      pause: async () => {
        if (!piece || piece.isLong()) await goOnAfter(() => this.#rested);
      },
      idle: turn => goOnAfter(() => turn),
      end: () => {
        isOver = true;
        stop();
      },
    };
  }

  #rest(): void {
    const until = passed() + this.#line.rest(this.userId);
    if (until <= Math.max(this.#restsUntil, passed())) return;
    this.#restsUntil = until;
    const goOn = this.#stopReading();
    this.#rested = sleep(until - passed(), undefined, { ref: false }).then(goOn);
  }

  async #paced<T>(work: () => Promise<T>): Promise<T> {
    await this.#rested;
    const { end } = this.work();
    return work().finally(end);
  }

  #receive(data: Buffer): void {
    const { end } = this.work();
    this.#read(data);
    end();
  }

  #read(data: Buffer): void {
    let frames: unknown;
    try {
      frames = read(String(data));
    } catch {
      frames = undefined;
    }
    if (!Array.isArray(frames) || !frames.every(isClientFrame)) return this.socket.close(1008, 'Not understood');
    for (const frame of frames) this.#take(frame);

    this.#undone += data.length;
    if (this.#undone > oneConnection.undone) this.socket.close(1009, 'Too much at once');
    void this.#calls.then(() => {
      this.#undone -= data.length;
    });
  }

  #take(frame: ClientFrame): void {
    // A ping is a sign of life, which nothing keeps back.
    if (frame.kind === 'ping') return this.socket.send('[{"kind":"pong"}]');
    // Whatever comes first, nothing is answered before it is known who asks.
    if (!this.#greeted && frame.kind !== 'hello') return this.socket.close(1008, 'Say hello first');
    switch (frame.kind) {
      case 'hello':
        if (this.#greeted) return;
        if (frame.version < oldestVersion) return this.socket.close(outdated, 'Load this page anew');
        // While servers are updated one by one, a new page finds a new one at one of its next tries.
        if (frame.version > protocolVersion) return this.socket.close(1013, 'Try again');
        this.#greeted = true;
        this.#isResuming = !!frame.token;
        this.#identify(() => this.#paced(() => this.#greet(frame.token)).finally(() => this.#hearUnread()));
        break;
      case 'call':
        this.#next(() => this.#rested.then(() => answerCall(this, frame)));
        break;
      case 'login':
        this.#identify(() => this.#paced(() => this.#signIn(frame)));
        break;
      case 'logout':
        this.#identify(() => this.#logout(frame.id));
        break;
      case 'subscribe':
        this.#whenKnown(async () => {
          await this.#rested;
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
        this.#whenKnown(() => {
          this.#subscriptions.get(frame.id)?.stop();
          this.#subscriptions.delete(frame.id);
        });
        break;
      case 'listen': {
        // Calls that come afterwards wait: a client that listens and then asks what it missed gets all there is.
        const listening = this.#whenKnown(() =>
          this.#paced(() => this.server.streams.listen(this, frame.stream, frame.event)),
        );
        this.#next(() => listening);
        break;
      }
      case 'unlisten':
        this.#whenKnown(() => this.server.streams.unlisten(this, frame.stream, frame.event));
    }
  }

  /** Runs work one after another, in the order in which it came. */
  #next(work: () => unknown): Promise<unknown> {
    if (++this.#toDo === oneConnection.toDo) this.#goOn = this.#stopReading();
    this.#calls = this.#calls
      .then(() => (this.#isGivenUp ? undefined : work()))
      .catch(error => this.#failed(error))
      .finally(() => {
        if (--this.#toDo !== oneConnection.toDo / 2) return;
        this.#goOn();
        this.#goOn = () => {};
      });
    return this.#calls;
  }

  #identify(work: () => unknown): void {
    this.#identified = this.#next(work);
  }

  /** Runs work once the user is known: subscriptions wait for a login that is on its way, but never for a slow call. */
  #whenKnown(work: () => unknown): Promise<unknown> {
    this.#identified = this.#identified.then(work).catch(error => this.#failed(error));
    return this.#identified;
  }

  async #greet(token: string | undefined): Promise<void> {
    const { accounts, settings } = this.server;
    if (token) {
      this.login = accounts.loginOf(token);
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
    const release = this.hold();
    try {
      const { accounts } = this.server;
      const login = await accounts.login(method, args, this.address, id);
      const loginId = accounts.loginOf(login.token);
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
    this.#isGivenUp = true;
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
