import { Failure, internalFault } from '#platform/shared/failures.ts';
import { parseArguments } from '#platform/shared/operation.ts';
import { Users } from '#platform/shared/users.ts';
import { logFault } from '../log.ts';
import { type Publication, publicationNamed, type Reader } from '../publications.ts';
import type { Server } from '../server.ts';
import type { Source } from './engine.ts';
import type { LiveResult, Watcher } from './result.ts';

/** Where a subscription's results go: one client's connection. */
export interface Receiver {
  readonly userId: string | null;
  need(result: LiveResult): void;
  leave(result: LiveResult): void;
  ready(subscription: string, queries: string[]): void;
  ended(subscription: string, failure?: Failure): void;
}

interface Held {
  source: Source;
  result: LiveResult;
}

/** One client's interest in one publication. It is asked anew whenever what it read on the way changes. */
export class Subscription implements Watcher {
  #sent: Held[] = [];
  #read: Held[] = [];
  #stopped = false;
  #isReady = false;
  #asked = 0;

  constructor(
    readonly server: Server,
    readonly receiver: Receiver,
    readonly id: string,
    readonly name: string,
    readonly args: readonly unknown[],
  ) {}

  /** Something that the publication read has changed, or the reader signed in or out. */
  changed(): void {
    void this.ask();
  }

  async ask(): Promise<void> {
    const turn = ++this.#asked;
    const read: Held[] = [];
    try {
      const found = publicationNamed(this.name);
      if (!found) throw new Failure(404, `Subscription '${this.name}' not found`);
      const sources = await this.server.run(() => this.#answer(found, read));
      const held = sources.map(source => ({ source, result: this.server.live.take(source) }));
      read.push(...held);
      await Promise.all(held.map(({ result }) => result.loaded));
      if (turn !== this.#asked || this.#stopped) return this.#drop(read);
      this.#exchange(held, read);
    } catch (error) {
      this.#drop(read);
      if (turn !== this.#asked || this.#stopped) return;
      if (!(error instanceof Failure)) logFault('A publication failed', error, { publication: this.name });
      this.stop();
      this.receiver.ended(this.id, error instanceof Failure ? error : internalFault());
    }
  }

  stop(): void {
    this.#stopped = true;
    for (const { result } of this.#sent) this.receiver.leave(result);
    const read = this.#read;
    this.#sent = [];
    this.#read = [];
    this.#drop(read);
  }

  async #answer(publication: Publication, read: Held[]): Promise<readonly Source[]> {
    const watch: Reader['watch'] = async query => {
      const result = this.server.live.take(query);
      read.push({ source: query, result });
      await result.loaded;
      result.watchers.add(this);
      return result.documents;
    };
    const { userId } = this.receiver;
    const [user] = userId ? await watch(Users.query({ _id: userId }, { fields: 'all' })) : [];
    const reader: Reader = { userId: user ? userId : null, user, watch };
    return publication.answer(reader, ...(parseArguments(publication.schemas, this.args) as never[]));
  }

  /** New results arrive before old ones leave, so that a document in both never goes missing. */
  #exchange(sent: Held[], read: Held[]): void {
    const before = this.#sent;
    const beforeRead = this.#read;
    const first = !this.#isReady;
    this.#isReady = true;
    this.#sent = sent;
    this.#read = read;
    for (const { result } of sent) this.receiver.need(result);
    const ids = sent.map(({ result }) => result.id);
    if (first || ids.join() !== before.map(({ result }) => result.id).join()) this.receiver.ready(this.id, ids);
    for (const { result } of before) this.receiver.leave(result);
    this.#drop(beforeRead);
  }

  #drop(held: readonly Held[]): void {
    for (const { source, result } of held) {
      if (!this.#read.some(still => still.result === result)) result.watchers.delete(this);
      this.server.live.release(source);
    }
  }
}
