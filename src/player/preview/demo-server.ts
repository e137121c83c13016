/*
 * Builds a socket class that plays the server's part inside the page. What the client sends is
 * unpacked into frames, each frame is turned into zero or more answers, and these go back packed
 * as a single message. Opening and answering both happen in a microtask, so they arrive after the
 * calling code has finished, as with a real socket.
 */
import type { PublicSettings } from '#core/settings.ts';
import { Icons } from '#model/office/icons.ts';
import { MessageCount } from '#model/play/messages.ts';
import type { Socket, SocketClass } from '#platform/client/connection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { ClientFrame, ServerFrame } from '#platform/shared/protocol.ts';
import { read, write } from '#platform/shared/wire.ts';
import { getDemoIcons, getDemoTeam } from './demo-game.ts';

type Handler = ((event: never) => void) | null;

const result = (collection: string, documents: Document[]): ServerFrame => ({
  kind: 'result',
  query: collection,
  collection,
  documents: documents.map(document => ({ version: 1, document })),
});

/** The records that the screens read beside their game. */
const getDemoData = (): ServerFrame[] => [
  result(Icons.name, getDemoIcons()),
  result(MessageCount.name, [{ _id: getDemoTeam()._id, count: 4 } as Document]),
];

/**
 * A hello brings the welcome and, right behind it, the demo records, so the later subscriptions
 * are merely reported ready. Calls and logins get a refusal under their own id, which ties it to
 * the request.
 */
function answersTo(frame: ClientFrame, settings: PublicSettings): ServerFrame[] {
  switch (frame.kind) {
    case 'hello':
      return [{ kind: 'welcome', now: Date.now(), settings, userId: null }, ...getDemoData()];
    case 'subscribe':
      return [{ kind: 'ready', id: frame.id, queries: [] }];
    case 'call':
    case 'login':
    case 'logout':
      return [{ kind: 'refusal', id: frame.id, code: 403, reason: 'Nothing is sent from a preview' }];
    case 'ping':
      return [{ kind: 'pong' }];
    default:
      return [];
  }
}

/** Stands in for the connection of a page: it gives the demo data, takes nothing, and no word of it leaves the page. */
export const demoConnection = (settings: PublicSettings): SocketClass =>
  class implements Socket {
    readonly bufferedAmount = 0;
    onopen: Handler = null;
    onmessage: Handler = null;
    onclose: Handler = null;
    onerror: Handler = null;

    /**
     * A microtask later the creator has had the chance to set onopen; called straight from the
     * constructor, it would still be null.
     */
    constructor() {
      queueMicrotask(() => this.onopen?.({} as never));
    }

    /**
     * One text may hold several frames: a ping and a subscribe come back as one message with pong
     * and ready. Frames without an answer cause no message.
     */
    send(text: string): void {
      const answers = (read(text) as ClientFrame[]).flatMap(frame => answersTo(frame, settings));
      if (answers.length) queueMicrotask(() => this.onmessage?.({ data: write(answers) } as never));
    }

    close(): void {}
  };
