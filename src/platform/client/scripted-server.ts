import type { ClientFrame, ServerFrame } from '#platform/shared/protocol.ts';
import { read, write } from '#platform/shared/wire.ts';
import type { Client } from './client.ts';
import { createClient } from './client.ts';
import type { Socket } from './connection.ts';

type Handler = ((event: never) => void) | null;
type FrameOf<Kind extends ClientFrame['kind']> = ClientFrame & { kind: Kind };

/** Lets all pending promises run. */
export const settled = () => new Promise(resolve => setImmediate(resolve));

/** A server for tests of the client: it greets, keeps what clients say, and says what the test tells it to. */
export class ScriptedServer {
  readonly connections: Line[] = [];
  /** While false, new connections fail. */
  isUp = true;
  /** While true, new connections neither open nor fail. */
  isHanging = false;
  now = () => Date.now();
  userOf: (token: string | undefined) => string | null = () => null;

  readonly WebSocket = ((server: ScriptedServer) =>
    class extends Line {
      constructor(readonly address: string) {
        super(server);
      }
    })(this);

  client(options: Partial<Parameters<typeof createClient>[0]> = {}): Client {
    return createClient({ url: 'http://server', WebSocket: this.WebSocket, ...options });
  }

  get line(): Line {
    const line = this.connections.at(-1);
    if (!line) throw new Error('No client is connected.');
    return line;
  }
}

export class Line implements Socket {
  bufferedAmount = 0;
  readonly received: ClientFrame[] = [];
  onopen: Handler = null;
  onmessage: Handler = null;
  onclose: Handler = null;
  onerror: Handler = null;

  constructor(readonly server: ScriptedServer) {
    queueMicrotask(() => {
      if (server.isHanging) return;
      if (!server.isUp) return this.break();
      server.connections.push(this);
      this.onopen?.({} as never);
    });
  }

  send(text: string): void {
    // In browsers even a short message takes a moment to leave the page.
    this.bufferedAmount += text.length;
    setImmediate(() => {
      this.bufferedAmount = 0;
    });
    for (const frame of read(text) as ClientFrame[]) {
      this.received.push(frame);
      if (frame.kind === 'ping') this.say({ kind: 'pong', now: this.server.now() });
      if (frame.kind === 'hello') {
        this.say({
          kind: 'welcome',
          now: this.server.now(),
          settings: { app: 'test' },
          userId: this.server.userOf(frame.token),
        });
      }
    }
  }

  /** One message to the client. */
  say(...frames: ServerFrame[]): void {
    const data = write(frames);
    queueMicrotask(() => this.onmessage?.({ data } as never));
  }

  heard<Kind extends ClientFrame['kind']>(kind: Kind): FrameOf<Kind>[] {
    return this.received.filter((frame): frame is FrameOf<Kind> => frame.kind === kind);
  }

  /** The only frame of its kind for which the test holds. */
  last<Kind extends ClientFrame['kind']>(kind: Kind): FrameOf<Kind> {
    const frame = this.heard(kind).at(-1);
    if (!frame) throw new Error(`The client sent no ${kind}.`);
    return frame;
  }

  break(code = 1006): void {
    this.onclose?.({ code } as never);
  }

  close(): void {}
}
