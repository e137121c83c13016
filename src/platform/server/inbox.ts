import { setTimeout as sleep } from 'node:timers/promises';
import type { WebSocket } from 'ws';
import { oneConnection } from '#allowances.ts';
import type { ClientFrame } from '#platform/shared/protocol.ts';
import { read } from '#platform/shared/wire.ts';
import { isClientFrame } from './frames.ts';
import type { Line, PieceOfWork } from './pace.ts';
import { passed } from './steady-clock.ts';

/** Who does what a client asks for. */
export interface Doer {
  /** Who is signed in on this line. */
  readonly userId: string | null;
  /** Begins what these frames ask for, and ends when that and all before it is done. */
  take(frames: readonly ClientFrame[]): Promise<unknown>;
}

/** What comes from one client. After much work for it nothing more is read or done for a while. */
export class Inbox {
  /** The login that `hello` brought is being looked up. */
  isResuming = false;
  #unread: Buffer[] = [];
  #undone = 0;
  #stops = 0;
  #rested: Promise<unknown> = Promise.resolve();
  #restsUntil = 0;

  constructor(
    readonly socket: WebSocket,
    readonly line: Line,
    readonly doer: Doer,
  ) {}

  /** Ends with the rest that is due by now. */
  get rested(): Promise<unknown> {
    return this.#rested;
  }

  /** Reads no more from this client until the function that it gives is called. */
  stopReading(): () => void {
    if (this.#stops++ === 0) this.socket.pause();
    return () => {
      if (--this.#stops === 0) this.socket.resume();
    };
  }

  /** A long message needs a login. It waits for the one that `hello` brought, and so does what follows it. */
  hear(data: Buffer): void {
    this.line.received(data.length, this.doer.userId);
    const isWelcome = data.length <= oneConnection.messageOfStranger || this.doer.userId;
    if (!this.#unread.length && isWelcome) return this.#receive(data);
    this.#unread.push(data);
    const size = this.#unread.reduce((sum, { length }) => sum + length, 0);
    if (!this.isResuming || size > oneConnection.unread) this.socket.close(1009, 'Too long');
  }

  hearUnread(): void {
    this.isResuming = false;
    for (const data of this.#unread.splice(0)) this.hear(data);
  }

  /** Begins work for this client. After much of it nothing more is done for a while: between its stages, too. */
  work(): { pause(): Promise<void>; idle(turn: Promise<void>): Promise<void>; end(): void } {
    let piece: PieceOfWork | undefined = this.line.begin();
    let isOver = false;
    const stop = () => {
      piece?.end(this.doer.userId);
      piece = undefined;
      this.#rest();
    };
    const goOnAfter = async (wait: () => Promise<unknown>) => {
      stop();
      await wait();
      // Stages may run side by side.
      if (!isOver) piece ??= this.line.begin();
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

  /** Runs work after the rest that is due. */
  async paced<T>(work: () => Promise<T>): Promise<T> {
    await this.#rested;
    const { end } = this.work();
    return work().finally(end);
  }

  #rest(): void {
    const until = passed() + this.line.rest(this.doer.userId);
    if (until <= Math.max(this.#restsUntil, passed())) return;
    this.#restsUntil = until;
    const goOn = this.stopReading();
    this.#rested = sleep(until - passed(), undefined, { ref: false }).then(goOn);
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
    const done = this.doer.take(frames);

    this.#undone += data.length;
    if (this.#undone > oneConnection.undone) this.socket.close(1009, 'Too much at once');
    void done.then(() => {
      this.#undone -= data.length;
    });
  }
}
