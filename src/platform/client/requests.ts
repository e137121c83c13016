import { Failure } from '#platform/shared/failures.ts';
import type { ClientFrame, ServerFrame } from '#platform/shared/protocol.ts';
import { write } from '#platform/shared/wire.ts';

type RequestFrame = ClientFrame & { kind: 'call' | 'login' | 'logout' };

/** A request as the page after this one can take it over. */
export interface LeftRequest {
  readonly id: string;
  readonly frame: string;
  readonly kind: RequestFrame['kind'];
  readonly sendOnce: boolean;
  /** Milliseconds since the epoch, by the device's clock, after which the request isn't sent any more. */
  readonly until?: number;
}

/** A call that waited for a connection longer than it was worth. */
export const isOverdue = (error: unknown): boolean => error instanceof Failure && error.code === 'overdue';

interface Waiting extends LeftRequest {
  wasSent: boolean;
  /** When the request left on the present connection, by a clock that nobody sets. */
  sentAt?: number;
  answer(value: unknown): void;
  refuse(failure: Failure): void;
}

/** Milliseconds. A call that takes longer doesn't hold a login or logout up. */
const patience = 10_000;

// Marks a written call as sent before: the field follows the frame's opening brace.
const again = (call: string) => call.replace('{', '{"again":true,');

const textOf = ({ frame, kind, wasSent }: Waiting) => (wasSent && kind === 'call' ? again(frame) : frame);

/** Calls, logins and logouts that wait for their answer, in the order in which they were made. */
export class Requests {
  readonly #waiting = new Map<string, Waiting>();
  #timer?: ReturnType<typeof setTimeout>;

  constructor(readonly send: (frame: string) => boolean) {}

  isWaiting(id: string): boolean {
    return this.#waiting.has(id);
  }

  /** Sends the request now, or as soon as there is a connection. */
  make(frame: RequestFrame, { sendOnce = false, until }: Partial<LeftRequest> = {}): Promise<unknown> {
    // The frame is written at once: what the caller changes afterwards doesn't belong to the request.
    const written = write(frame);
    return new Promise((answer, refuse) => {
      const { id, kind } = frame;
      this.#waiting.set(id, { id, frame: written, kind, sendOnce, until, wasSent: false, answer, refuse });
      this.#sendDue();
    });
  }

  /** The requests that wait now. A login goes with its page, and so do calls that were made as its user. */
  left(): LeftRequest[] {
    const all = Array.from(this.#waiting.values(), ({ id, frame, kind, sendOnce, until }) => ({
      id,
      frame,
      kind,
      sendOnce,
      until,
    }));
    const login = all.findIndex(({ kind }) => kind === 'login');
    return login < 0 ? all : all.slice(0, login);
  }

  /** Makes a call that the page before this one has left. Who waited for its answer is gone. */
  takeOver(left: LeftRequest): void {
    const nobody = () => {};
    this.#waiting.set(left.id, { ...left, frame: again(left.frame), wasSent: false, answer: nobody, refuse: nobody });
  }

  settle(frame: ServerFrame & { kind: 'answer' | 'refusal' }): void {
    const waiting = this.#waiting.get(frame.id);
    this.#waiting.delete(frame.id);
    if (frame.kind === 'answer') waiting?.answer(frame.value);
    else waiting?.refuse(new Failure(frame.code, frame.reason, frame.details));
    this.#sendDue();
  }

  /**
   * The connection is lost: requests that were sent and may not be sent twice fail, and so do all that were sent when
   * the server refused to take them. Gives the ids of these.
   */
  disconnected(wasRefused: boolean): string[] {
    for (const waiting of this.#waiting.values()) waiting.sentAt = undefined;
    const failure = new Failure('connection-lost', 'The connection was lost before the answer came');
    return this.#giveUp(failure, ({ wasSent, sendOnce }) => wasSent && (sendOnce || wasRefused));
  }

  /** Takes out what has waited too long to be sent once more, and gives the ids. */
  dropOverdue(): string[] {
    const failure = new Failure('overdue', 'The connection came back too late for this');
    return this.#giveUp(failure, ({ until = Number.POSITIVE_INFINITY }) => Date.now() > until);
  }

  #giveUp(failure: Failure, isLost: (waiting: Waiting) => boolean): string[] {
    const lost = [...this.#waiting.values()].filter(isLost);
    for (const { id, refuse } of lost) {
      this.#waiting.delete(id);
      refuse(failure);
    }
    return lost.map(({ id }) => id);
  }

  /** The requests that a new connection has to send, in their order. */
  resume(): string[] {
    return this.#due().map(waiting => {
      const text = textOf(waiting);
      waiting.wasSent = true;
      waiting.sentAt = performance.now();
      return text;
    });
  }

  /**
   * The requests that may have left by now. A login or logout waits for the answers to all before it: should one of
   * them be lost, only the same user gets it again. Requests that were made later wait behind it.
   */
  #due(): Waiting[] {
    const waiting = [...this.#waiting.values()];
    const isAwaited = ({ sentAt }: Waiting) => sentAt === undefined || performance.now() - sentAt < patience;
    const last = waiting.findIndex(({ kind }, i) => kind !== 'call' && waiting.slice(0, i).some(isAwaited));
    if (last < 0) return waiting;
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined;
      this.#sendDue();
    }, patience);
    return waiting.slice(0, last);
  }

  #sendDue(): void {
    for (const waiting of this.#due()) {
      if (waiting.sentAt !== undefined || !this.send(textOf(waiting))) continue;
      waiting.wasSent = true;
      waiting.sentAt = performance.now();
    }
  }
}
