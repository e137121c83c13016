import { observable, runInAction } from 'mobx';
import { outdated } from '#platform/shared/protocol.ts';

/** The part of a WebSocket that browsers and `ws` have in common. */
export interface Socket {
  readonly bufferedAmount: number;
  onopen: ((event: never) => void) | null;
  onmessage: ((event: never) => void) | null;
  onclose: ((event: never) => void) | null;
  onerror: ((event: never) => void) | null;
  send(text: string): void;
  close(): void;
}

export type SocketClass = new (address: string) => Socket;

/** `waiting`: for the next try, whose time is known. `offline`: the device has no network, or the client is closed. */
export type ConnectionStatus = 'connected' | 'connecting' | 'waiting' | 'offline';

export interface ConnectionHandlers {
  /** The frames that a new connection begins with. */
  greeting(): string[];
  received(text: string): void;
  /** `wasRefused`: the server could not take what was sent, and would not take it the next time. */
  disconnected(wasRefused: boolean): void;
  /** The server no longer speaks as this page does, and took nothing that was sent. */
  outdated(): void;
  /** How many milliseconds a plain request takes to the server and back; nothing when it isn't answered in time. */
  wayToServer(within: number): Promise<number | undefined>;
}

const waits = [500, 1000, 2000, 4000, 8000, 15_000];
/** Milliseconds without a word from the server after which it is asked for one. */
const silence = 15_000;
/** Milliseconds that the server has for an answer; more after a line was given up that may have been slow, not dead. */
const patience = 15_000;
/** Milliseconds that the server has when a phone comes back to the network, or to light. */
const shortPatience = 5000;
/** The codes of a line that was closed because of what was sent: not understood, or too large. */
const refusals = [1008, 1009];
const longestMessage = 64_000;
/** Characters a millisecond on a thin line: a message that has left the page may lie in the phone for that long. */
const slowest = 8;

/**
 * Goes on when somebody sets the phone's clock back. It may stand still while the phone sleeps, so what has to count that
 * time, such as the silence of a line, goes by the clock.
 */
const steadyNow = () => performance.now();

/** A connection to the server that mends itself. */
export class Connection {
  readonly #status = observable.box<ConnectionStatus>('connecting');
  readonly #nextTry = observable.box<Date | undefined>(undefined, { deep: false });
  #socket?: Socket;
  #isOpen = false;
  #tries = 0;
  /** When the present try began. */
  #triedAt = 0;
  #slowness = 1;
  #connectedAt = Number.POSITIVE_INFINITY;
  #heardAt = 0;
  /** The time by which the server has all that was sent, also over a thin line. */
  #arrival = 0;
  #isAsking = false;
  /** When the server was asked first of what it hasn't answered, by a clock that nobody sets. */
  #askedAt?: number;
  #timer?: ReturnType<typeof setTimeout>;
  #outgoing: string[] = [];
  readonly #stopWatching: () => void;

  constructor(
    readonly address: string,
    readonly WebSocket: SocketClass,
    readonly handlers: ConnectionHandlers,
  ) {
    const stops = [watchDevice(() => this.#deviceWoke()), watchClock(() => this.#isOpen && this.#ask(patience))];
    this.#stopWatching = () => stops.forEach(stop => void stop());
    this.#open();
  }

  get status(): ConnectionStatus {
    return this.#status.get();
  }

  /** When the next try is due, while the status is `waiting` or `offline`. */
  get nextTry(): Date | undefined {
    return this.#nextTry.get();
  }

  /** Tries again at once instead of at the next time. */
  reconnect(): void {
    if (this.status === 'connected') return;
    const isOver = steadyNow() > Math.max(this.#triedAt + patience, this.#arrival);
    if (this.#socket && !isOver) return void this.#askBeside(this.#socket);
    this.#drop();
    this.#open();
  }

  close(): void {
    this.#stopWatching();
    this.#drop();
    this.#tell('offline');
  }

  /** Sends a written frame; what is sent in one go travels as one message. False when there is no connection. */
  send(frame: string): boolean {
    if (!this.#isOpen) return false;
    if (!this.#outgoing.length) queueMicrotask(() => this.#flush());
    this.#outgoing.push(frame);
    // An answer that is overdue tells of a dead line earlier than the next silence.
    if (!this.#isAsking && Date.now() - this.#heardAt > 3000) this.#ask(patience);
    return true;
  }

  /** How many milliseconds the answer took that has just come, at most. */
  answerTook(): number {
    const took = performance.now() - (this.#askedAt ?? 0);
    this.#askedAt = undefined;
    return took;
  }

  /** The server has greeted this client. */
  established(): void {
    this.#connectedAt = Date.now();
    this.#tell('connected');
  }

  #open(): void {
    clearTimeout(this.#timer);
    this.#triedAt = steadyNow();
    this.#tell('connecting');
    let socket: Socket;
    try {
      socket = new this.WebSocket(this.address);
    } catch (error) {
      console.error(error);
      return this.#lost();
    }
    this.#socket = socket;
    const whilePresent =
      <Event>(listener: (event: Event) => void) =>
      (event: Event) => {
        if (this.#socket === socket) listener(event);
      };
    socket.onopen = whilePresent(() => {
      this.#isOpen = true;
      this.#heardAt = Date.now();
      clearTimeout(this.#timer);
      this.#timer = setTimeout(() => this.#giveUpUnlessSending(0), patience * this.#slowness);
      this.#outgoing = this.handlers.greeting();
      this.#flush();
    });
    socket.onmessage = whilePresent((event: { data: string }) => this.#hear(event.data));
    socket.onclose = whilePresent(({ code = 0 }: { code?: number }) => {
      if (code === outdated) this.handlers.outdated();
      this.#lost(refusals.includes(code));
    });
    socket.onerror = whilePresent(() => this.#lost());
    this.#timer = setTimeout(() => this.#askBeside(socket), patience);
  }

  /**
   * A try that began on a dead network may sleep for a minute before it goes on, and browsers open one line to a server at
   * a time. So a plain request asks beside it: once that is answered, a new try is quicker.
   */
  async #askBeside(socket: Socket): Promise<void> {
    const [started, wasOpen] = [steadyNow(), this.#isOpen];
    const way = await this.handlers.wayToServer(shortPatience);
    const hasGoneOn = this.#isOpen !== wasOpen || this.status === 'connected';
    if (this.#socket !== socket || hasGoneOn) return;
    clearTimeout(this.#timer);
    if (way === undefined) {
      this.#timer = setTimeout(() => this.#askBeside(socket), started + shortPatience - steadyNow());
      return;
    }
    // To open a line takes several ways to and fro: on a slow one the try that is under way is about to succeed.
    this.#timer = setTimeout(() => {
      this.#drop();
      this.#open();
    }, way * 8);
  }

  #hear(text: string): void {
    this.#heardAt = Date.now();
    if (this.#isAsking) this.#slowness = 1;
    this.#isAsking = false;
    clearTimeout(this.#timer);
    // A message that was on its way when the network went is no sign of life.
    const [quiet, time] = isDeviceOffline() ? [1000, shortPatience] : [silence, patience];
    this.#timer = setTimeout(() => this.#ask(time), quiet);
    try {
      this.handlers.received(text);
    } catch (error) {
      // The replica no longer holds what the server believes: a new connection brings everything again.
      console.error(error);
      this.#lost();
    }
  }

  #ask(time: number): void {
    this.#isAsking = true;
    this.#askedAt ??= performance.now();
    this.send('{"kind":"ping"}');
    clearTimeout(this.#timer);
    const socket = this.#socket;
    let before = 0;
    // All frames of this turn reach the socket at its end, as one message.
    queueMicrotask(() => {
      before = socket?.bufferedAmount ?? 0;
    });
    this.#timer = setTimeout(() => this.#giveUpUnlessSending(before), time * this.#slowness);
  }

  #giveUpUnlessSending(before: number): void {
    const left = this.#socket?.bufferedAmount ?? 0;
    const isLeaving = left > 0 && left < before;
    if (isLeaving || steadyNow() < this.#arrival) this.#ask(patience);
    else this.#giveUp();
  }

  #giveUp(): void {
    this.#slowness = Math.min(this.#slowness * 2, 16);
    this.#lost();
  }

  #lost(wasRefused = false): void {
    const lasted = Date.now() - this.#connectedAt;
    this.#drop(wasRefused);
    if (lasted > 10_000) this.#tries = 0;
    const longest = waits[Math.min(this.#tries++, waits.length - 1)] ?? 0;
    // The next tries are spread out, so that a thousand phones don't come back in the same moment.
    const wait = longest * (0.5 + Math.random() / 2);
    this.#timer = setTimeout(() => this.#open(), wait);
    this.#tell(isDeviceOffline() ? 'offline' : 'waiting', new Date(Date.now() + wait));
  }

  #drop(wasRefused = false): void {
    clearTimeout(this.#timer);
    const socket = this.#socket;
    const wasOpen = this.#isOpen;
    this.#socket = undefined;
    this.#isOpen = false;
    this.#isAsking = false;
    this.#askedAt = undefined;
    this.#connectedAt = Number.POSITIVE_INFINITY;
    this.#outgoing = [];
    this.#arrival = 0;
    socket?.close();
    if (wasOpen) this.handlers.disconnected(wasRefused);
  }

  #deviceWoke(): void {
    if (this.#isOpen) this.#ask(shortPatience);
    else this.reconnect();
  }

  #flush(): void {
    const frames = this.#outgoing;
    this.#outgoing = [];
    let message: string[] = [];
    let length = 0;
    const characters = frames.reduce((sum, frame) => sum + frame.length, 0);
    this.#arrival = Math.max(this.#arrival, steadyNow()) + (characters / slowest) * this.#slowness;
    for (const frame of frames) {
      if (length && length + frame.length > longestMessage) {
        this.#socket?.send(`[${message.join()}]`);
        message = [];
        length = 0;
      }
      message.push(frame);
      length += frame.length;
    }
    if (length) this.#socket?.send(`[${message.join()}]`);
  }

  #tell(status: ConnectionStatus, nextTry?: Date): void {
    runInAction(() => {
      this.#status.set(status);
      this.#nextTry.set(nextTry);
    });
  }
}

const isDeviceOffline = () => typeof navigator !== 'undefined' && navigator.onLine === false;

/** Tells when the device's time was set, or stood still with the page: what counts down by it needs the server's anew. */
function watchClock(listener: () => void): () => void {
  if (typeof window === 'undefined') return () => {};
  const ahead = () => Date.now() - performance.now();
  let known = ahead();
  const watch = setInterval(() => {
    if (Math.abs(ahead() - known) < 2000) return;
    known = ahead();
    listener();
  }, 1000);
  return () => clearInterval(watch);
}

/** Tells when the device's network comes or goes, and when a sleeping page shows again. */
function watchDevice(listener: () => void): () => void {
  if (typeof window === 'undefined') return () => {};
  const shown = () => {
    if (document.visibilityState === 'visible') listener();
  };
  window.addEventListener('online', listener);
  window.addEventListener('offline', listener);
  document.addEventListener('visibilitychange', shown);
  return () => {
    window.removeEventListener('online', listener);
    window.removeEventListener('offline', listener);
    document.removeEventListener('visibilitychange', shown);
  };
}
