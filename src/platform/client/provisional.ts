import { freeze, produce } from 'immer';
import type { CollectionInfo } from '#platform/shared/collection.ts';
import { idsOfCall } from '#platform/shared/derived-ids.ts';
import type { Document, Filter, FindOptions } from '#platform/shared/documents.ts';
import { matches, selection } from '#platform/shared/filters.ts';
import { type Call, type Operation, parseArguments } from '#platform/shared/operation.ts';
import { type DocumentStore, runWith, type UpdateOptions } from '#platform/shared/running.ts';
import type { PublicSettings } from '#platform/shared/settings.ts';
import { Users } from '#platform/shared/users.ts';
import { cleaned, read, write } from '#platform/shared/wire.ts';
import { portion, search } from './live-query.ts';
import type { ProvisionalChange, Replica } from './replica.ts';

type States = Map<string, Document | undefined>;

/** Where a provisional run reads and writes: the replica, with the run's own changes, which nobody else sees yet. */
class ProvisionalStore implements DocumentStore {
  readonly changes: ProvisionalChange[] = [];
  readonly #changed = new Map<string, States>();

  constructor(readonly replica: Replica) {}

  /** The documents that the run has changed, by collection. */
  get touched(): Map<string, Set<string>> {
    return new Map(Array.from(this.#changed, ([collection, states]) => [collection, new Set(states.keys())]));
  }

  async find(collection: CollectionInfo, filter: Filter<Document>, options: FindOptions<Document>) {
    const found = portion(search(this.#documents(collection), filter, options), options);
    return found.map(selection(options.fields));
  }

  async count(collection: CollectionInfo, filter: Filter<Document>): Promise<number> {
    return search(this.#documents(collection), filter, {}).length;
  }

  async insert(collection: CollectionInfo, documents: readonly Document[]): Promise<void> {
    const fresh = new Map(documents.map(document => [document._id, freeze(read(write(document)) as Document, true)]));
    for (const id of fresh.keys()) {
      if (this.#stateOf(collection, id)) throw new Error(`${collection.name} holds ${id} already.`);
    }
    // Should the server's document come before the answer to the call, it counts, and this provisional one doesn't.
    this.#did(collection, [...fresh], (known, id) => known ?? fresh.get(id));
  }

  async update(
    collection: CollectionInfo,
    filter: Filter<Document>,
    recipe: (draft: Document) => unknown,
    { many }: UpdateOptions & { many: boolean },
  ): Promise<unknown[]> {
    const found = search(this.#documents(collection), filter, {}).slice(0, many ? undefined : 1);
    const changed = found.map(document => change(document, recipe));
    this.#did(
      collection,
      changed.map(({ after }) => [after._id, after]),
      (known, id) => {
        const isMeant = known && (many || id === found[0]?._id) && matches(known, filter);
        return isMeant ? change(known, recipe).after : known;
      },
    );
    return changed.map(({ result }) => result);
  }

  async remove(collection: CollectionInfo, filter: Filter<Document>): Promise<number> {
    const found = search(this.#documents(collection), filter, {});
    this.#did(
      collection,
      found.map(({ _id }) => [_id, undefined]),
      known => (known && matches(known, filter) ? undefined : known),
    );
    return found.length;
  }

  #did(
    { name }: CollectionInfo,
    states: [id: string, after: Document | undefined][],
    apply: ProvisionalChange['apply'],
  ): void {
    const own = this.#changed.get(name) ?? new Map();
    this.#changed.set(name, own);
    for (const [id, after] of states) own.set(id, after);
    this.changes.push({ collection: name, apply: orUnchanged(apply) });
  }

  #stateOf({ name }: CollectionInfo, id: string): Document | undefined {
    const own = this.#changed.get(name);
    return own?.has(id) ? own.get(id) : this.replica.collection(name).documents.get(id);
  }

  *#documents({ name }: CollectionInfo): Iterable<Document> {
    const own = this.#changed.get(name);
    for (const document of this.replica.collection(name).documents.values())
      if (!own?.has(document._id)) yield document;
    for (const document of own?.values() ?? []) if (document) yield document;
  }
}

/** The document's next state, and what the recipe returned, free of drafts. */
function change(document: Document, recipe: (draft: Document) => unknown): { after: Document; result: unknown } {
  const { after, result } = produce({ after: document, result: undefined as unknown }, draft => {
    draft.result = recipe(draft.after);
  });
  return { after: cleaned(after, document), result };
}

/** A later state from the server may no longer suit a provisional change; then the server's state stands. */
const orUnchanged =
  (apply: ProvisionalChange['apply']): ProvisionalChange['apply'] =>
  (known, id) => {
    try {
      return apply(known, id);
    } catch {
      return known;
    }
  };

// In a browser one run at a time is all that `running.ts` can keep apart, whatever client it belongs to.
let queue: Promise<unknown> = Promise.resolve();

export interface ProvisionalCall {
  readonly id: string;
  readonly userId: string | null;
  readonly settings: PublicSettings;
  readonly args: readonly unknown[];
  readonly schemas: Operation['schemas'];
  readonly body: NonNullable<Operation['provisional']>;
  readonly answered: Promise<unknown>;
  isWaiting(): boolean;
}

/**
 * Runs an operation on the replica, as a guess at what the server will do. All its changes show at once when it has
 * ended, and go when the call is answered. A run that fails changes nothing and stops nothing.
 */
export function runProvisionally(replica: Replica, call: ProvisionalCall): void {
  const { id, userId } = call;
  const run = async () => {
    const store = new ProvisionalStore(replica);
    const caller: Call = { id, userId, user: async () => (userId ? Users.findOne(userId) : undefined) };
    const body = async () => call.body(caller, ...(parseArguments(call.schemas, call.args) as never[]));
    await runWith({ store, onServer: false, settings: call.settings, newId: idsOfCall(id) }, body);
    if (!call.isWaiting() || !store.changes.length) return;
    replica.addLayer(id, store.changes, store.touched);
    replica.show();
  };
  // A body that waits for something else than the replica must not keep the next ones waiting.
  const next = () => (call.isWaiting() ? Promise.race([run(), call.answered]) : undefined);
  queue = queue.then(next).catch(() => undefined);
}
