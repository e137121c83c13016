import { oneCall } from '#allowances.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { Failure } from '#platform/shared/failures.ts';
import { parseArguments } from '#platform/shared/operation.ts';
import { Users } from '#platform/shared/users.ts';
import { logFault } from '../log.ts';
import { type Published, publicationNamed, type Reader } from '../publications.ts';
import type { Server } from '../server.ts';
import type { Source } from './engine.ts';
import type { LiveResult, Watcher } from './result.ts';

/** Where a subscription's results go: one client's connection. */
export interface Receiver {
  readonly userId: string | null;
  /** A publication whose answer the receiver has is being asked again. */
  asksAgain(): void;
  /** Few publications are asked at once for one receiver, and they wait while it rests. */
  asking<T>(work: () => Promise<T>): Promise<T>;
  need(result: LiveResult): void;
  leave(result: LiveResult): void;
  ready(subscription: string, queries: string[], forAll: boolean): void;
  ended(subscription: string, error: unknown): void;
}

/**
 * One run of the publication: the results that it took from the engine, and who hears when something in them changes.
 */
interface Asking extends Watcher {
  changed(): void;
  readonly taken: LiveResult[];
  /** The publication didn't look at who asks: everybody gets the same. */
  isForAll: boolean;
  isOver: boolean;
  /** Until when the answer holds. */
  end?: ReturnType<typeof setTimeout>;
}

/** One client's interest in one publication. It is asked anew whenever what it read on the way changes. */
export class Subscription {
  #sent: readonly LiveResult[] = [];
  /** The asking whose answer the client has, and the one that was begun last. */
  #answered?: Asking;
  #latest?: Asking;
  #isStopped = false;
  /** The asking that runs right now; ends when the receiver has the answer. */
  asked?: Promise<void>;

  constructor(
    readonly server: Server,
    readonly receiver: Receiver,
    readonly id: string,
    readonly name: string,
    readonly args: readonly unknown[],
    /** The client still shows the data that it got on an earlier connection. */
    readonly wasShown = false,
  ) {}

  /** Some of the subscription's data are shown to people by now. */
  get isShown(): boolean {
    return this.wasShown || this.#answered !== undefined;
  }

  /** Shows the changes that were told by now; gives what waits for the database for that. */
  catchUp(): Promise<void>[] {
    return this.#answered?.taken.flatMap(result => result.catchUp() ?? []) ?? [];
  }

  ask(): Promise<void> {
    const asked = this.#ask().finally(() => {
      if (this.asked === asked) this.asked = undefined;
    });
    this.asked = asked;
    if (this.#answered) this.receiver.asksAgain();
    return asked;
  }

  async #ask(): Promise<void> {
    const isPassed = () => asking !== this.#latest || this.#isStopped;
    const asking: Asking = {
      taken: [],
      isForAll: true,
      isOver: false,
      // Only the latest asking leads to the next one: an earlier one may have read the same.
      changed: () => {
        if (!isPassed()) void this.ask();
      },
    };
    this.#latest = asking;
    try {
      const found = publicationNamed(this.name);
      if (!found) throw new Failure(404, `Subscription '${this.name}' not found`);
      const sent = await this.receiver.asking(async () => {
        if (isPassed()) return [];
        const sources = await this.server.run(() => this.#answer(found, asking));
        const taken = sources.map(source => this.#take(source, asking));
        await Promise.all(taken.map(result => result.current()));
        return taken;
      });
      if (!isPassed()) return this.#exchange(sent, asking);
      this.#drop(asking);
    } catch (error) {
      this.#drop(asking);
      if (!isPassed()) return this.#end(error);
    }
    // A later asking has taken its place.
    if (!this.#isStopped) await this.asked;
  }

  #end(error: unknown): void {
    if (!(error instanceof Failure)) logFault('A publication failed', error, { publication: this.name });
    this.stop();
    this.receiver.ended(this.id, error);
  }

  stop(): void {
    this.#isStopped = true;
    for (const result of this.#sent) this.receiver.leave(result);
    this.#sent = [];
    this.#drop(this.#answered);
  }

  async #answer(publication: Published, asking: Asking): Promise<readonly Source[]> {
    const watch: Reader['watch'] = async query => {
      const result = this.#take(query, asking);
      await result.current();
      if (!asking.isOver) result.watchers.add(asking);
      return result.documents;
    };
    const { userId } = this.receiver;
    const [user] = userId ? await watch(Users.query({ _id: userId }, { fields: 'all' })) : [];
    const known = <T>(value: T): T => {
      asking.isForAll = false;
      return value;
    };
    const reader: Reader = {
      get userId() {
        return known(user ? userId : null);
      },
      get user() {
        return known(user);
      },
      watch,
      holdsUntil(time) {
        if (asking.isOver) return;
        clearTimeout(asking.end);
        // Who asks again a moment too early waits for the rest.
        asking.end = setTimeout(() => asking.changed(), Math.max(time - serverNow(), 1000)).unref();
      },
    };
    // A game leader's subscription may name hundreds of teams.
    const args = parseArguments(publication.schemas, this.args, userId ? oneCall.valuesOfAuthors : oneCall.values);
    return publication.answer(reader, args);
  }

  #take(source: Source, asking: Asking): LiveResult {
    const result = this.server.live.take(source);
    asking.taken.push(result);
    return result;
  }

  /** New results arrive before old ones leave, so that a document in both never goes missing. */
  #exchange(sent: readonly LiveResult[], asking: Asking): void {
    const before = this.#sent;
    const answered = this.#answered;
    this.#sent = sent;
    this.#answered = asking;
    for (const result of sent) this.receiver.need(result);
    const ids = sent.map(({ id }) => id);
    const isKnown = asking.isForAll === answered?.isForAll && ids.join() === before.map(({ id }) => id).join();
    if (!isKnown) this.receiver.ready(this.id, ids, asking.isForAll);
    for (const result of before) this.receiver.leave(result);
    this.#drop(answered);
  }

  #drop(asking: Asking | undefined): void {
    if (!asking || asking.isOver) return;
    asking.isOver = true;
    clearTimeout(asking.end);
    for (const result of asking.taken) {
      result.watchers.delete(asking);
      this.server.live.release(result);
    }
  }
}
