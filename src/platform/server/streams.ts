import type { User } from '#platform/shared/users.ts';
import { Users } from '#platform/shared/users.ts';
import type { ClientConnection } from './client-connection.ts';
import { Frame } from './live/result.ts';
import { serverRunning } from './running.ts';
import type { Server } from './server.ts';

type MayListen = (user: User | undefined, event: string) => boolean | Promise<boolean>;

const streams = new Map<string, MayListen>();

/** Events by name, from server code to all clients that may listen, whichever instance they are connected to. */
export function stream(name: string, mayListen: MayListen) {
  streams.set(name, mayListen);
  return {
    /** Sends the event when the running work has committed. */
    async emit(event: string, payload: unknown): Promise<void> {
      const { server, transaction } = serverRunning();
      const told = { stream: name, event, payload };
      transaction?.afterCommit.push(() => server.streams.deliver(told));
      await server.bus.tell('event', told);
      if (!transaction) server.streams.deliver(told);
    },
  };
}

interface Told {
  stream: string;
  event: string;
  payload: unknown;
}

/** One connection's wish to hear an event, by the user who was allowed to: another one has to ask anew. */
interface Listening {
  readonly userId: string | null;
  /** Whether the listener may hear the event, looked at again when the account changes: a role may be gone, or back. */
  mayHear: boolean;
  stop(): void;
}

const eventKeyOf = (name: string, event: string) => `${name}\n${event}`;

/** Who listens to which events on this instance. */
export class Streams {
  /** By event, the connections that listen. */
  readonly #listeners = new Map<string, Map<ClientConnection, Listening>>();

  constructor(readonly server: Server) {
    server.bus.hear<Told>('event', all => {
      for (const { payload } of all) this.deliver(payload);
    });
    // Clients ask for missed events when they reconnect.
    server.bus.onMissed(areLost => {
      if (areLost) for (const connection of this.#connections()) connection.socket.close(1011);
    });
  }

  /** Lets a connection listen to an event. One that may not hear it hears nothing, and isn't told why. */
  async listen(connection: ClientConnection, name: string, event: string): Promise<void> {
    const { userId } = connection;
    const isAllowed = () =>
      this.server.run(async () => {
        const user = userId ? await Users.findOne(userId) : undefined;
        return (await streams.get(name)?.(user, event)) ?? false;
      });
    const { live } = this.server;
    const account = userId ? live.take(Users.query({ _id: userId }, { fields: 'all' })) : undefined;
    let looks = 0;
    const lookAgain = async () => {
      const look = ++looks;
      const mayHear = await isAllowed();
      if (look === looks) listening.mayHear = mayHear;
    };
    // After a failure the client comes back and asks again.
    const watcher = { changed: () => void lookAgain().catch(() => connection.socket.close(1011)) };
    const stop = () => {
      account?.watchers.delete(watcher);
      if (account) live.release(account);
    };
    const listening: Listening = { userId, mayHear: true, stop };
    try {
      await account?.current();
      account?.watchers.add(watcher);
      const allowed = await isAllowed();
      const isHere = connection.userId === userId && connection.socket.readyState === connection.socket.OPEN;
      if (!allowed || !isHere) return stop();
    } catch (error) {
      stop();
      throw error;
    }
    const eventKey = eventKeyOf(name, event);
    this.#remove(connection, eventKey);
    this.#listeners.set(eventKey, (this.#listeners.get(eventKey) ?? new Map()).set(connection, listening));
  }

  unlisten(connection: ClientConnection, name: string, event: string): void {
    this.#remove(connection, eventKeyOf(name, event));
  }

  left(connection: ClientConnection): void {
    for (const eventKey of this.#listeners.keys()) this.#remove(connection, eventKey);
  }

  deliver(told: Told): void {
    const listeners = this.#listeners.get(eventKeyOf(told.stream, told.event));
    if (!listeners?.size) return;
    const frame = Frame.of({ kind: 'event', ...told });
    for (const [connection, { userId, mayHear }] of listeners) {
      if (mayHear && connection.userId === userId) connection.changed(frame);
    }
  }

  #connections(): Set<ClientConnection> {
    return new Set([...this.#listeners.values()].flatMap(connections => [...connections.keys()]));
  }

  #remove(connection: ClientConnection, eventKey: string): void {
    const listeners = this.#listeners.get(eventKey);
    listeners?.get(connection)?.stop();
    listeners?.delete(connection);
    if (!listeners?.size) this.#listeners.delete(eventKey);
  }
}
