import { Failure } from '#platform/shared/failures.ts';
import type { ClientFrame, ServerFrame } from '#platform/shared/protocol.ts';
import { write } from '#platform/shared/wire.ts';

type RequestFrame = ClientFrame & { kind: 'call' | 'login' | 'logout' };

interface Waiting {
  readonly frame: string;
  readonly kind: RequestFrame['kind'];
  readonly sendOnce: boolean;
  wasSent: boolean;
  answer(value: unknown): void;
  refuse(failure: Failure): void;
}

/** Calls, logins and logouts that wait for their answer, in the order in which they were made. */
export class Requests {
  readonly #waiting = new Map<string, Waiting>();

  constructor(readonly send: (frame: string) => boolean) {}

  isWaiting(id: string): boolean {
    return this.#waiting.has(id);
  }

  /** Sends it now, or as soon as there is a connection. */
  make(frame: RequestFrame, sendOnce = false): Promise<unknown> {
    // Written at once: what the caller changes afterwards doesn't belong to the request.
    const written = write(frame);
    return new Promise((answer, refuse) => {
      this.#waiting.set(frame.id, { frame: written, kind: frame.kind, sendOnce, wasSent: false, answer, refuse });
      this.#sendDue();
    });
  }

  settle(frame: ServerFrame & { kind: 'answer' | 'refusal' }): void {
    const waiting = this.#waiting.get(frame.id);
    this.#waiting.delete(frame.id);
    if (frame.kind === 'answer') waiting?.answer(frame.value);
    else waiting?.refuse(new Failure(frame.code, frame.reason, frame.details));
    this.#sendDue();
  }

  /**
   * The connection is lost: what was sent and may not be sent twice fails, and so does all that was sent when the server
   * refused to take it. Gives the ids of these.
   */
  disconnected(wasRefused: boolean): string[] {
    const lost = [...this.#waiting].filter(([, { wasSent, sendOnce }]) => wasSent && (sendOnce || wasRefused));
    for (const [id, { refuse }] of lost) {
      this.#waiting.delete(id);
      refuse(new Failure('connection-lost', 'The connection was lost before the answer came'));
    }
    return lost.map(([id]) => id);
  }

  /** What a new connection has to send, in its order. */
  resume(): string[] {
    return this.#due().map(waiting => {
      const repeats = waiting.wasSent && waiting.kind === 'call';
      waiting.wasSent = true;
      // The first brace is the frame's own.
      return repeats ? waiting.frame.replace('{', '{"again":true,') : waiting.frame;
    });
  }

  /**
   * What may have left by now. A login or logout waits for the answers to all before it: should one of them be lost, only
   * the same user gets it again. What was made later waits behind it.
   */
  #due(): Waiting[] {
    const waiting = [...this.#waiting.values()];
    const blocked = waiting.findIndex(({ kind }, i) => i > 0 && kind !== 'call');
    return blocked < 0 ? waiting : waiting.slice(0, blocked);
  }

  #sendDue(): void {
    for (const waiting of this.#due()) waiting.wasSent ||= this.send(waiting.frame);
  }
}
