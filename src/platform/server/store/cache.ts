import { getHeapStatistics } from 'node:v8';
import type { Document } from '#platform/shared/documents.ts';
import { LastUsed } from '../last-used.ts';
import type { Weight } from './rows.ts';
import { lettersBeside } from './shared-items.ts';

export interface Versioned {
  version: number;
  document: Document;
}

/**
 * Characters of stored text that are kept. In memory a document takes up to seven times as much: all together not half
 * of what this process may use, on a small machine too.
 */
const budget = Math.min(100_000_000, getHeapStatistics().heap_size_limit / 16);

/** Changes that are remembered: more than ever commit while somebody reads a list. */
const leastChanges = 50_000;

/** Committed documents that were read or written lately. The store compares versions before it uses one. */
export class DocumentCache {
  readonly #entries = new LastUsed<Versioned & { weight: Weight }>(
    budget / 2,
    ({ weight }) => weight.own,
    ({ weight }, counted) => lettersBeside(counted, weight.lists),
  );
  readonly #changed = new LastUsed<number>(leastChanges);

  get(key: string): Versioned | undefined {
    return this.#entries.get(key);
  }

  put(key: string, version: number, document: Document, weight: Weight): void {
    const newest = Math.max(this.#entries.get(key)?.version ?? 0, this.#changed.get(key) ?? 0);
    if (newest <= version) this.#entries.set(key, { version, document, weight });
  }

  /**
   * Notes a committed change: whoever read the document before that, and comes later, must not bring the old one back.
   */
  outdate(key: string, version: number): void {
    this.#changed.set(key, Math.max(version, this.#changed.get(key) ?? 0));
  }

  remove(key: string): void {
    this.#entries.delete(key);
  }
}
