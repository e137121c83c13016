import type { ClientFrame, ServerFrame } from '#platform/shared/protocol.ts';
import { write } from '#platform/shared/wire.ts';
import { Listeners } from './listeners.ts';

/** Events that the server sends under names. Those that happen while this client is disconnected are lost to it. */
export class SyncedStream {
  readonly #listeners = new Map<string, Listeners<[payload: unknown]>>();

  constructor(
    readonly name: string,
    readonly send: (frame: string) => boolean,
    /** Calls the listener whenever the connection is back, and gives the function that ends that. */
    readonly onReconnect: (listener: () => unknown) => () => void,
  ) {}

  /** Gives the function that ends this listener alone. */
  on<Payload = unknown>(event: string, listener: (payload: Payload) => unknown): () => void {
    let listeners = this.#listeners.get(event);
    if (!listeners) {
      listeners = new Listeners();
      this.#listeners.set(event, listeners);
      this.send(this.#frame('listen', event));
    }
    const end = listeners.add(listener as (payload: unknown) => unknown);
    return () => {
      end();
      if (listeners === this.#listeners.get(event) && !listeners.size) this.stop(event);
    };
  }

  stop(event: string): void {
    if (this.#listeners.delete(event)) this.send(this.#frame('unlisten', event));
  }

  stopAll(): void {
    for (const event of [...this.#listeners.keys()]) this.stop(event);
  }

  /** The frames that a new connection or user has to send. */
  resume(): string[] {
    return Array.from(this.#listeners.keys(), event => this.#frame('listen', event));
  }

  take({ event, payload }: ServerFrame & { kind: 'event' }): void {
    this.#listeners.get(event)?.tell(payload);
  }

  #frame(kind: 'listen' | 'unlisten', event: string): string {
    return write({ kind, stream: this.name, event } satisfies ClientFrame);
  }
}
