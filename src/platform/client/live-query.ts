/*
 * Answers a filter with sorted documents and keeps that answer current without a new search. The
 * constructor searches once; after that `update` takes the old state of each changed document out
 * of the sorted matches and puts the new one in by binary search. The part asked for is then cut
 * out, reduced to the wanted fields and compared with the last result, so that MobX readers hear
 * of real differences alone. Two atoms, one for the list and one for the count, share a tally of
 * watchers that tells the owner whether the query is still in use.
 */
import { createAtom, type IAtom } from 'mobx';
import type { Document, Filter, FindOptions } from '#platform/shared/documents.ts';
import { checkFilter, matches, order, selection } from '#platform/shared/filters.ts';
import { frozen, reuse } from './values.ts';

/**
 * `before` alone is a removal, `after` alone an arrival, both together an edit. `before` has to be
 * the very object the query holds, since it is found by identity.
 */
export interface DocumentChange {
  before?: Document;
  after?: Document;
}

/** The matches of a filter in the order that was asked for. */
export function search(documents: Iterable<Document>, filter: Filter<Document>, options: FindOptions<Document>) {
  checkFilter(filter);
  return Array.from(documents)
    .filter(document => matches(document, filter))
    .sort(order(options.sort));
}

/** The part of the matches that was asked for. */
export const portion = (found: readonly Document[], { skip = 0, limit }: FindOptions<Document>): readonly Document[] =>
  skip || limit !== undefined ? found.slice(skip, limit === undefined ? undefined : skip + limit) : found;

/** The answer to one question about a collection, kept current by looking at changed documents alone. */
export class LiveQuery {
  result: readonly Document[] = Object.freeze([]);
  #watchers = 0;
  #picked = new Map<string, { from: Document; picked: Document }>();
  /**
   * All matches, before skip and limit, and sorted at all times: the binary search depends on it.
   */
  readonly #matching: Document[];
  readonly #compare: (a: Document, b: Document) => number;
  readonly #list: IAtom;
  readonly #size: IAtom;

  constructor(
    documents: Iterable<Document>,
    readonly filter: Filter<Document>,
    readonly options: FindOptions<Document>,
  ) {
    const watched = () => {
      this.#watchers++;
    };
    const left = () => {
      this.#watchers--;
    };
    this.#list = createAtom('documents found', watched, left);
    this.#size = createAtom('number of documents', watched, left);
    this.#compare = order(options.sort);
    this.#matching = search(documents, filter, options);
    this.#show();
  }

  get isWatched(): boolean {
    return this.#watchers > 0;
  }

  get documents(): readonly Document[] {
    this.#list.reportObserved();
    return this.result;
  }

  /**
   * Counts the matches before skip and limit: 25 matches with a limit of 10 give 25.
   */
  get size(): number {
    this.#size.reportObserved();
    return this.#matching.length;
  }

  update(changes: readonly DocumentChange[]): void {
    const size = this.#matching.length;
    let touched = false;
    for (const { before, after } of changes) {
      // The old state goes first, looked up by its own sort values; the new one may belong
      // elsewhere or match no longer.
      const left = before !== undefined && this.#remove(before);
      const came = after !== undefined && matches(after, this.filter);
      if (came) this.#matching.splice(this.#indexOf(after), 0, after);
      touched ||= left || came;
    }
    if (touched && this.#show()) this.#list.reportChanged();
    // One document leaving as another comes keeps the size, so readers of the count hear nothing.
    if (size !== this.#matching.length) this.#size.reportChanged();
  }

  #remove(document: Document): boolean {
    const index = this.#indexOf(document);
    if (this.#matching[index] !== document) return false;
    this.#matching.splice(index, 1);
    return true;
  }

  /** The document's place in the order, or the one that it would have. */
  #indexOf(document: Document): number {
    // Finds the first place whose document doesn't sort before this one. Among sort values 10, 20,
    // 30, a 20 gives place 1 and a 40 gives 3, the end, where `splice` appends.
    let low = 0;
    let high = this.#matching.length;
    while (low < high) {
      const middle = (low + high) >>> 1;
      if (this.#compare(this.#matching[middle] as Document, document) < 0) low = middle + 1;
      else high = middle;
    }
    return low;
  }

  /** Makes the result anew and tells whether it differs from the last one. */
  #show(): boolean {
    const found = portion(this.#matching, this.options);
    const next = this.options.fields ? this.#pick(found) : found;
    if (next.length === this.result.length && next.every((document, i) => document === this.result[i])) return false;
    // Without skip, limit and fields, `next` is the list of matches itself. Freezing that would
    // make the next `splice` throw, so a copy is frozen.
    this.result = Object.freeze(next === this.#matching ? next.slice() : next);
    return true;
  }

  #pick(found: readonly Document[]): readonly Document[] {
    const select = selection(this.options.fields);
    const before = this.#picked;
    this.#picked = new Map();
    return found.map(document => {
      const known = before.get(document._id);
      // An unchanged document keeps its picked object, so the comparison by identity in `#show`
      // finds no difference.
      const picked = known?.from === document ? known.picked : reuse(known?.picked, frozen(select(document)));
      this.#picked.set(document._id, { from: document, picked });
      return picked;
    });
  }
}
