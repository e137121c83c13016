import { autorun, computed, observable, runInAction } from 'mobx';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import type { ServerFrame } from '#platform/shared/protocol.ts';
import type { Wanted } from '#platform/shared/publications.ts';
import { write } from '#platform/shared/wire.ts';
import type { QueryResult, Replica } from './replica.ts';

export interface Subscription {
  /** Nothing is left to wait for: the data are here, or the server ended the subscription. Observed. */
  readonly ready: boolean;
  /** Why the server refused the subscription and ended it. Observed. */
  readonly failure: Failure | undefined;
  stop(): void;
}

type Standing = 'waiting' | 'ready' | 'ended';

/** One subscription at the server, shared by all who want the same. */
class Held {
  readonly id = randomId(8);
  readonly standing = observable.box<Standing>('waiting');
  failure?: Failure;
  users = 0;
  /** The server tells every user the same. */
  isForAll = false;
  /** Ends the subscription after a while in which nobody uses it. */
  ending?: ReturnType<typeof setTimeout>;
  results: QueryResult[] = [];

  constructor(readonly wanted: Wanted) {}

  get frame(): string {
    const [publication, ...args] = this.wanted;
    const again = this.standing.get() === 'ready' && { again: true };
    return write({ kind: 'subscribe', id: this.id, publication, args, ...again });
  }
}

/** Milliseconds for which an unwanted subscription goes on: a page that is just being built often wants it again. */
const graceMs = 1000;

export class Subscriptions {
  readonly #byKey = new Map<string, Held>();
  readonly #byId = new Map<string, Held>();
  /** Somebody has signed out here, and the server doesn't know it yet. */
  readonly #isSigningOut = observable.box(false);

  constructor(
    readonly replica: Replica,
    readonly send: (frame: string) => boolean,
  ) {}

  subscribe(wanted: Wanted): Subscription {
    const held = this.#hold(wanted);
    const isShown = () => this.#isShown(held);
    let isStopped = false;
    return {
      get ready() {
        return held.standing.get() !== 'waiting' && isShown();
      },
      get failure() {
        return held.standing.get() === 'ended' ? held.failure : undefined;
      },
      stop: () => {
        if (isStopped) return;
        isStopped = true;
        held.users--;
        // A page that wants the same in the same moment, as the next one often does, takes the subscription over.
        queueMicrotask(() => {
          if (!held.users) this.#leave(held);
        });
      },
    };
  }

  /** The subscriptions that a new connection has to send. Ended ones get another chance, and nobody waits for them. */
  resume(): string[] {
    return Array.from(this.#byId.values(), held => held.frame);
  }

  /** From signing out here until the server has done the same, nothing shows that it told the last user alone. */
  set isSigningOut(isSigningOut: boolean) {
    if (isSigningOut === this.#isSigningOut.get()) return;
    runInAction(() => {
      this.#isSigningOut.set(isSigningOut);
      this.replica.hidesNew = isSigningOut;
      if (isSigningOut) this.replica.dropLayers();
      this.#show();
    });
  }

  /** A new connection is another user's: data that the last one brought may not be for them. */
  startAnew(): void {
    for (const held of this.#byId.values()) {
      if (held.isForAll) continue;
      held.results = [];
      held.standing.set('waiting');
    }
    this.#arrange();
  }

  /** Data that came over the lost connection stay for as long as somebody needs them. */
  disconnected(): void {
    for (const held of this.#byId.values()) if (!held.users) this.#end(held);
    this.#show();
  }

  /** Somebody else is signed in, so a subscription that was refused may be allowed now. */
  userChanged(): void {
    for (const held of this.#byId.values()) {
      if (held.standing.get() === 'ended' && this.send(held.frame)) held.standing.set('waiting');
    }
  }

  take(frame: ServerFrame & { kind: 'ready' | 'ended' }): void {
    const held = this.#byId.get(frame.id);
    if (!held) return;
    if (frame.kind === 'ready') {
      held.isForAll = frame.forAll ?? false;
      held.results = frame.queries.flatMap(query => this.replica.result(query) ?? []);
      held.failure = undefined;
    } else {
      held.results = [];
      held.failure = new Failure(frame.code, frame.reason);
      // Who may not see something is told nothing; these codes are mistakes of the page, which stays empty.
      if (frame.code === 400 || frame.code === 404)
        console.error(`The server refused ${write(held.wanted)}:`, frame.reason);
    }
    held.standing.set(frame.kind);
    this.#arrange();
  }

  #isShown(held: Held): boolean {
    return held.users > 0 && (held.isForAll || !this.#isSigningOut.get());
  }

  /** Data of an earlier connection stay as long as a subscription waits to get them again. */
  #arrange(): void {
    const all = [...this.#byId.values()];
    const shown = new Set(all.flatMap(held => (this.#isShown(held) ? held.results : [])));
    this.replica.keepFormer(shown);
    for (const { results } of all) for (const result of results) this.replica.hide(result, !shown.has(result));
  }

  #hold(wanted: Wanted): Held {
    const key = write(wanted);
    const known = this.#byKey.get(key);
    if (known && known.standing.get() !== 'ended') {
      clearTimeout(known.ending);
      if (!known.users++) this.#show();
      return known;
    }
    const held = new Held(wanted);
    held.users = 1;
    this.#byKey.set(key, held);
    this.#byId.set(held.id, held);
    this.send(held.frame);
    return held;
  }

  #leave(held: Held): void {
    clearTimeout(held.ending);
    held.ending = setTimeout(() => this.#end(held), graceMs);
    this.#show();
  }

  #end(held: Held): void {
    clearTimeout(held.ending);
    this.#byId.delete(held.id);
    const key = write(held.wanted);
    if (this.#byKey.get(key) === held) this.#byKey.delete(key);
    this.send(write({ kind: 'unsubscribe', id: held.id }));
  }

  #show(): void {
    this.#arrange();
    this.replica.show();
  }
}

/** Subscriptions wanted together. Setting the next list keeps what is equal, starts what is new and stops the rest. */
export class SubscriptionList {
  readonly #held = observable.box<ReadonlyMap<string, Subscription>>(new Map(), { deep: false });
  readonly #ready = computed(() => [...this.#held.get().values()].every(({ ready }) => ready));
  #end?: () => void;

  constructor(readonly subscribe: (wanted: Wanted) => Subscription) {}

  /** Every one has its data or was ended. Observed. */
  get ready(): boolean {
    return this.#ready.get();
  }

  /** Whether this is the list that was set last. Observed. */
  holds(list: readonly Wanted[]): boolean {
    const held = this.#held.get();
    return list.every(wanted => held.has(write(wanted))) && new Set(list.map(write)).size === held.size;
  }

  set(list: readonly Wanted[]): void {
    runInAction(() => {
      const before = this.#held.get();
      const next = new Map<string, Subscription>();
      for (const wanted of list) {
        const key = write(wanted);
        if (!next.has(key)) next.set(key, before.get(key) ?? this.subscribe(wanted));
      }
      for (const [key, subscription] of before) if (!next.has(key)) subscription.stop();
      this.#held.set(next);
    });
  }

  /** Sets the list that the function gives, again whenever something changes that it read. */
  follow(list: () => readonly Wanted[]): void {
    this.#end?.();
    this.#end = autorun(() => this.set(list()));
  }

  stop(): void {
    this.#end?.();
    this.set([]);
  }
}
