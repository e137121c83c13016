import type { Document, Filter } from '#platform/shared/documents.ts';
import { isRecord, valueAt } from '#platform/shared/filters.ts';
import { keyOf } from '../store/keys.ts';

/** The values of one field that a filter asks for: only a document that holds one of them can match. */
interface Term {
  path: string;
  keys: string[];
}

const weight = (path: string) => (path === '_id' ? 0 : path === '_groupId' ? 2 : 1);

/** What a changed document must hold for a filter to care; nothing when any document might match. */
function termsOf(filter: Filter<Document>): Term[] | undefined {
  const candidates: Term[][] = [];
  for (const [path, condition] of Object.entries(filter as Record<string, unknown>)) {
    if (path === 'and') {
      const inner = (condition as Filter<Document>[]).map(termsOf).filter(terms => terms !== undefined);
      candidates.push(...inner);
    } else if (path === 'or') {
      const branches = (condition as Filter<Document>[]).map(termsOf);
      if (branches.every(terms => terms !== undefined)) candidates.push(branches.flat());
    } else {
      const held = isRecord(condition) ? (condition.has ?? condition.first) : condition;
      const wanted = (isRecord(condition) && condition.in) || (held !== undefined && [held]);
      if (!Array.isArray(wanted)) continue;
      candidates.push([{ path, keys: wanted.map(value => keyOf(value) ?? '') }]);
    }
  }
  const heaviest = (terms: Term[]) => Math.max(0, ...terms.map(term => weight(term.path)));
  return candidates.toSorted((a, b) => heaviest(a) - heaviest(b))[0];
}

/** The keys of the value at a path, or of all values in its list. */
export const keysAt = (document: Document, path: string): string[] =>
  [valueAt(document, path)].flat().map(value => keyOf(value) ?? '');

/** Finds the queries that may care about a changed document by the values it holds, without asking all of them. */
export class InterestIndex<Q extends { filter: Filter<Document> }> {
  readonly #byPath = new Map<string, Map<string, Set<Q>>>();
  readonly #any = new Set<Q>();

  add(query: Q): void {
    this.#visitSets(query, true, set => set.add(query));
  }

  remove(query: Q): void {
    this.#visitSets(query, false, set => set.delete(query));
  }

  candidates(document: Document): Set<Q> {
    const found = new Set(this.#any);
    for (const [path, byKey] of this.#byPath) {
      for (const key of keysAt(document, path)) for (const query of byKey.get(key) ?? []) found.add(query);
    }
    return found;
  }

  /** Whether there may be candidates for a document of which only these keys are known. */
  mayHaveCandidates(keys: Readonly<Record<string, readonly string[]>>): boolean {
    if (this.#any.size) return true;
    return [...this.#byPath].some(([path, byKey]) => keys[path]?.some(key => byKey.has(key)) ?? true);
  }

  #visitSets(query: Q, make: boolean, act: (set: Set<Q>) => void): void {
    const terms = termsOf(query.filter);
    if (!terms) return act(this.#any);
    for (const { path, keys } of terms) {
      let byKey = this.#byPath.get(path);
      if (!byKey) {
        if (!make) continue;
        byKey = new Map();
        this.#byPath.set(path, byKey);
      }
      for (const key of keys) {
        const set = byKey.get(key) ?? new Set<Q>();
        act(set);
        if (set.size) byKey.set(key, set);
        else byKey.delete(key);
      }
      if (!byKey.size) this.#byPath.delete(path);
    }
  }
}
