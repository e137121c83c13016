import { runInAction } from 'mobx';
import { applyChanges } from '#platform/shared/changes.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { QueryChange, ServerFrame } from '#platform/shared/protocol.ts';
import { LiveCollection } from './live-collection.ts';
import type { DocumentChange } from './live-query.ts';
import { frozen, merge, reuse, type Told } from './values.ts';

/** The documents of one query, as the server keeps them current. */
export interface QueryResult {
  readonly collection: string;
  readonly documents: Map<string, Told<Document>>;
  /** The documents are kept current, for a page that may want them again, and shown to nobody. */
  isHidden: boolean;
  /** Further documents of the result are on their way: it shows when all are here. */
  isPartial: boolean;
}

/** A provisional change: gives the document's next state, or the same when it doesn't concern it. */
export interface ProvisionalChange {
  readonly collection: string;
  apply(document: Document | undefined, id: string): Document | undefined;
}

interface Layer {
  readonly changes: readonly ProvisionalChange[];
  /** The documents that they change, by collection. */
  readonly touched: Map<string, Set<string>>;
}

/**
 * The documents that this client holds: below, what the server's queries bring, joined document by document and field
 * by field; above, the provisional changes of calls that wait for their answer.
 */
export class Replica {
  readonly #collections = new Map<string, LiveCollection>();
  /** Results by the names that the server gives their queries on the present connection. */
  #results = new Map<string, QueryResult>();
  /** Results of earlier connections, shown until the present one has brought them again. */
  #former = new Set<QueryResult>();
  /** Results that come now wait to be shown. */
  hidesNew = false;
  readonly #layers = new Map<string, Layer>();
  readonly #touched = new Map<string, Set<string>>();

  collection(name: string): LiveCollection {
    let found = this.#collections.get(name);
    if (!found) {
      found = new LiveCollection();
      this.#collections.set(name, found);
    }
    return found;
  }

  result(query: string): QueryResult | undefined {
    return this.#results.get(query);
  }

  take(frame: ServerFrame & { kind: 'result' | 'change' | 'forget' }): void {
    const known = this.#results.get(frame.query);
    if (frame.kind === 'change') {
      if (!known) throw new Error('The server changed a query that is not here.');
      for (const change of frame.changes) this.#change(known, change);
      if (!known.isPartial || frame.more) return;
      known.isPartial = false;
      return this.#touchAll(known);
    }
    if (known) this.#touchAll(known);
    this.#results.delete(frame.query);
    if (frame.kind === 'forget') return;
    const documents = frame.documents.map(({ version, document }) => {
      return [document._id, { version, value: frozen(document) }] as const;
    });
    const result = {
      collection: frame.collection,
      documents: new Map(documents),
      isHidden: this.hidesNew,
      isPartial: frame.more ?? false,
    };
    this.#results.set(frame.query, result);
    this.#touchAll(result);
  }

  /** The connection is lost: the results that it brought stay as they are, for as long as somebody needs them. */
  disconnected(): void {
    for (const result of this.#results.values()) this.#former.add(result);
    this.#results = new Map();
  }

  /** Lets go of earlier connections' results, but for these. */
  keepFormer(needed: ReadonlySet<QueryResult>): void {
    for (const result of this.#former) {
      if (needed.has(result)) continue;
      this.#former.delete(result);
      this.#touchAll(result);
    }
  }

  hide(result: QueryResult, isHidden: boolean): void {
    if (result.isHidden === isHidden) return;
    result.isHidden = isHidden;
    this.#touchAll(result);
  }

  addLayer(callId: string, changes: readonly ProvisionalChange[], touched: Layer['touched']): void {
    this.#layers.set(callId, { changes, touched });
    this.#touchLayer(touched);
  }

  dropLayer(callId: string): void {
    const layer = this.#layers.get(callId);
    if (!layer) return;
    this.#layers.delete(callId);
    this.#touchLayer(layer.touched);
  }

  dropLayers(): void {
    for (const callId of [...this.#layers.keys()]) this.dropLayer(callId);
  }

  /** Shows what has changed since the last time, all at once. */
  show(): void {
    if (!this.#touched.size) return;
    runInAction(() => {
      for (const [name, ids] of this.#touched) {
        const collection = this.collection(name);
        const results = [...this.#results.values(), ...this.#former].filter(
          result => result.collection === name && !result.isHidden && !result.isPartial,
        );
        const changes: (DocumentChange & { id: string })[] = [];
        for (const id of ids) {
          const before = collection.documents.get(id);
          const after = this.#stateOf(name, id, results, before);
          if (after !== before) changes.push({ id, before, after });
        }
        if (changes.length) collection.change(changes);
      }
      this.#touched.clear();
    });
  }

  #stateOf(collection: string, id: string, results: readonly QueryResult[], before: Document | undefined) {
    const told = results.flatMap(({ documents }) => documents.get(id) ?? []);
    // Branches that several queries hold alike are held once: they are merged and compared at no cost.
    const known = before ?? told[0]?.value;
    for (const one of told) one.value = reuse(known, one.value);
    const document = this.#withLayers(collection, id, merge(told));
    return document && reuse(before, document);
  }

  #withLayers(collection: string, id: string, below: Document | undefined): Document | undefined {
    let document = below;
    for (const { changes, touched } of this.#layers.values()) {
      const before = document;
      for (const change of changes) if (change.collection === collection) document = change.apply(document, id);
      if (document !== before) idsOf(touched, collection).add(id);
    }
    return document;
  }

  #change({ collection, documents, isPartial }: QueryResult, change: QueryChange): void {
    if (!isPartial) idsOf(this.#touched, collection).add(change.id);
    if ('gone' in change) {
      documents.delete(change.id);
      return;
    }
    const known = documents.get(change.id);
    if ('changes' in change && !known) throw new Error('The server changed a document that is not here.');
    const value = 'put' in change ? change.put : applyChanges(known?.value as Document, change.changes);
    documents.set(change.id, { version: change.version, value: frozen(value) });
  }

  #touchAll({ collection, documents }: QueryResult): void {
    const touched = idsOf(this.#touched, collection);
    for (const id of documents.keys()) touched.add(id);
  }

  #touchLayer(touched: Layer['touched']): void {
    for (const [collection, ids] of touched) {
      const all = idsOf(this.#touched, collection);
      for (const id of ids) all.add(id);
    }
  }
}

function idsOf(touched: Map<string, Set<string>>, collection: string): Set<string> {
  let ids = touched.get(collection);
  if (!ids) {
    ids = new Set();
    touched.set(collection, ids);
  }
  return ids;
}
