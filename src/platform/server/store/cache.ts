import { getHeapStatistics } from 'node:v8';
import type { Document } from '#platform/shared/documents.ts';
import { LastUsed } from '../last-used.ts';

export interface Versioned {
  version: number;
  document: Document;
}

/**
 * Characters of stored text that are kept. In memory a document takes up to seven times as much: all together not half of
 * what this process may use, on a small machine too.
 */
const budget = Math.min(100_000_000, getHeapStatistics().heap_size_limit / 16);

/** Committed documents that were read or written lately. The store compares versions before it uses one. */
export class DocumentCache {
  readonly #entries = new LastUsed<Versioned & { size: number }>(budget / 2, ({ size }) => size);

  get(key: string): Versioned | undefined {
    return this.#entries.get(key);
  }

  put(key: string, version: number, document: Document, size: number): void {
    const present = this.#entries.get(key);
    if (!present || present.version <= version) this.#entries.set(key, { version, document, size });
  }

  remove(key: string): void {
    this.#entries.delete(key);
  }
}
