import { createAtom, type IAtom } from 'mobx';
import type { LiveDocuments } from '#platform/shared/collection.ts';
import type { Document, Filter, FindOptions } from '#platform/shared/documents.ts';
import { write } from '#platform/shared/wire.ts';
import { type DocumentChange, LiveQuery } from './live-query.ts';

const nothing: readonly never[] = Object.freeze([]);

const asksForTheMissing = (condition: unknown): boolean =>
  condition === undefined ||
  (typeof condition === 'object' && condition !== null && Object.values(condition).some(asksForTheMissing));

/** The documents of one collection as screens see them. Whoever reads is told of changes to what was read alone. */
export class LiveCollection implements LiveDocuments<Document> {
  readonly documents = new Map<string, Document>();
  readonly #atoms = new Map<string, IAtom>();
  readonly #queries = new Map<string, LiveQuery>();

  findOne(which: string | Filter<Document> | null | undefined, options: FindOptions<Document> = {}) {
    if (which === null || which === undefined) return undefined;
    if (typeof which !== 'string') return this.find(which, { ...options, limit: 1 })[0];
    if (options.fields) return this.find({ _id: which }, options)[0];
    this.#observe(which);
    return this.documents.get(which);
  }

  find(filter: Filter<Document> = {}, options: FindOptions<Document> = {}): readonly Document[] {
    return this.#query(filter, options)?.documents ?? nothing;
  }

  count(filter: Filter<Document> = {}): number {
    return this.#query(filter, {})?.size ?? 0;
  }

  /** Takes over new states of documents and tells those who read them. */
  change(changes: readonly (DocumentChange & { id: string })[]): void {
    for (const { id, after } of changes) {
      if (after) this.documents.set(id, after);
      else this.documents.delete(id);
    }
    for (const [key, query] of this.#queries) {
      if (query.isWatched) query.update(changes);
      else this.#queries.delete(key);
    }
    for (const { id } of changes) this.#atoms.get(id)?.reportChanged();
  }

  #observe(id: string): void {
    const known = this.#atoms.get(id);
    const atom = known ?? createAtom('document', undefined, () => this.#atoms.delete(id));
    if (atom.reportObserved() && !known) this.#atoms.set(id, atom);
  }

  #query(filter: Filter<Document>, options: FindOptions<Document>): LiveQuery | undefined {
    // A screen asks with the ids that it has: while the group is not here yet, nothing is found for it.
    if (asksForTheMissing(filter)) return undefined;
    const key = write([filter, options]);
    const known = this.#queries.get(key);
    if (known) return known;
    // Queries that nobody watches stay until something changes; many of them must not pile up meanwhile.
    if (this.#queries.size % 256 === 255) this.#forgetUnwatched();
    const one = typeof filter._id === 'string' ? this.documents.get(filter._id) : undefined;
    const candidates = typeof filter._id === 'string' ? (one ? [one] : []) : this.documents.values();
    const query = new LiveQuery(candidates, filter, options);
    this.#queries.set(key, query);
    return query;
  }

  #forgetUnwatched(): void {
    for (const [key, query] of this.#queries) if (!query.isWatched) this.#queries.delete(key);
  }
}
