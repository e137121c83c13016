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
      const wasSent = this.send(written);
      this.#waiting.set(frame.id, { frame: written, kind: frame.kind, sendOnce, wasSent, answer, refuse });
    });
  }

  settle(frame: ServerFrame & { kind: 'answer' | 'refusal' }): void {
    const waiting = this.#waiting.get(frame.id);
    this.#waiting.delete(frame.id);
    if (frame.kind === 'answer') waiting?.answer(frame.value);
    else waiting?.refuse(new Failure(frame.code, frame.reason, frame.details));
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
    return Array.from(this.#waiting.values(), waiting => {
      const repeats = waiting.wasSent && waiting.kind === 'call';
      waiting.wasSent = true;
      // The first brace is the frame's own.
      return repeats ? waiting.frame.replace('{', '{"again":true,') : waiting.frame;
    });
  }
}
