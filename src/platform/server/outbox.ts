import type { WebSocket } from 'ws';
import { oneConnection } from '#allowances.ts';
import type { Frame } from './live/result.ts';
import { logFault } from './log.ts';
import { inPortions } from './portions.ts';
import { passed } from './steady-clock.ts';

/** Milliseconds for which changes, answers and events wait for publications that are asked again. */
export const longestHold = 5000;

/** Beyond this length a message leaves without the further documents of a long result. */
const longMessage = 1_000_000;

/** Milliseconds for which documents are written before others have their turn. */
const writingMs = 3;

/** The clients to whom something is about to leave. */
const line: (() => void)[] = [];

/** Sends to one client after another: news for hundreds would keep everybody else waiting. */
function inLine(send: () => void): void {
  if (line.push(send) === 1) setImmediate(() => inPortions(taken(), one => one()));
}

function* taken() {
  for (; line[0]; line.shift()) yield line[0];
}

/**
 * What leaves for one client. What happens together leaves as one message, which the client applies at once: `catchUp` adds
 * what it hasn't been told yet.
 */
export class Outbox {
  #held = 0;
  #heldSince = 0;
  #frames: Frame[] = [];
  /** A message is about to leave, or on its way: what comes now goes with the next one. */
  #isSending = false;

  constructor(
    readonly socket: WebSocket,
    readonly catchUp: () => void,
  ) {}

  add(frame: Frame): void {
    this.#frames.push(frame);
    if (this.#frames.length > oneConnection.unsentMessages) return this.socket.terminate();
    if (!this.#isSending && !this.#isHeld) this.#flushSoon();
  }

  /** Takes out what waits of a query: it may no longer be meant for this client. */
  forget(id: string): void {
    this.#frames = this.#frames.filter(({ query }) => query !== id);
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
      // What was told by now belongs to the same message, or leads to a question that holds it back further.
      if (this.#held === 1) this.#addNews();
      if (--this.#held === 0 && !this.#isSending) this.#flush();
    };
  }

  #flushSoon(): void {
    this.#isSending = true;
    inLine(() => {
      this.#addNews();
      this.#isSending = false;
      if (!this.#isHeld) this.#flush();
    });
  }

  #addNews(): void {
    try {
      this.catchUp();
    } catch (error) {
      logFault('A client can not be told what is new', error);
      this.socket.terminate();
    }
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
    if (!this.#frames.length || this.socket.readyState !== this.socket.OPEN) return;
    if (this.socket.bufferedAmount > oneConnection.unsentBytes) return this.socket.terminate();
    const began = performance.now();
    let count = 0;
    let length = 0;
    let isLong = false;
    for (const { text, isPart } of this.#frames) {
      count++;
      length += text.length;
      if (!isPart) continue;
      isLong = length > longMessage;
      if (isLong) break;
      // Frames that are written by now are there at the next turn.
      if (performance.now() - began > writingMs) return this.#flushSoon();
    }
    const frames = this.#frames.splice(0, count);
    const [first] = frames;
    const message = frames.length === 1 && first ? first.message : `[${frames.map(frame => frame.text).join()}]`;
    if (!isLong) return this.socket.send(message, { binary: false });
    this.#isSending = true;
    this.socket.send(message, { binary: false }, () => this.#flushSoon());
  }
}
