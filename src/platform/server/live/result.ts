import { difference } from '#platform/shared/changes.ts';
import type { CollectionInfo } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { QueryChange, ServerFrame } from '#platform/shared/protocol.ts';
import { write } from '#platform/shared/wire.ts';
import { logFault } from '../log.ts';
import { partsOf } from '../portions.ts';

/** Writes a frame without the documents that can't be written: nobody else's may be missing for one of those. */
function written(frame: ServerFrame): string {
  try {
    return write(frame);
  } catch (error) {
    const isWritable = (one: QueryChange | { document: Document }) => {
      try {
        return !!write(one);
      } catch {
        logFault('A document can not be sent', error, { id: 'id' in one ? one.id : one.document._id });
        return false;
      }
    };
    if (frame.kind === 'result') return write({ ...frame, documents: frame.documents.filter(isWritable) });
    if (frame.kind === 'change') return write({ ...frame, changes: frame.changes.filter(isWritable) });
    throw error;
  }
}

/** A frame is written once, however many connections it goes to; one of many documents only when it leaves. */
export class Frame {
  #text?: string;
  #message?: Buffer;
  constructor(
    readonly write: () => string,
    /** The query whose documents it tells. */
    readonly query?: string,
    /** The frames after this one can go in another message. */
    readonly isPart = false,
  ) {}
  static of(frame: ServerFrame): Frame {
    const text = written(frame);
    return new Frame(() => text, 'query' in frame ? frame.query : undefined);
  }
  /** The frame of a call's answer, which may be many megabytes long and is written once. */
  static answer(id: string, value: string): Frame {
    return new Frame(() => `{"kind":"answer","id":${write(id)},"value":${value}}`);
  }
  get text(): string {
    this.#text ??= this.write();
    return this.#text;
  }
  /** The frame as a message of its own. */
  get message(): Buffer {
    this.#message ??= Buffer.from(`[${this.text}]`);
    return this.#message;
  }
}

/** Documents that are compared, written and sent before others have their turn. */
export const documentsAtOnce = 50;

export interface Watcher {
  /** The result changed; the frame tells clients how. */
  changed(frame: Frame): void;
}

let count = 0;

/** Documents that are kept up to date for all who watch them: the answer to one query, asked once. */
export abstract class LiveResult {
  /** The name by which clients know the result. */
  readonly id = `q${(count++).toString(36)}`;
  readonly watchers = new Set<Watcher>();
  protected readonly entries = new Map<string, { version: number; document: Document }>();
  /** How often the result was taken from the engine and not given back yet. */
  users = 0;
  /** The result has left the engine and is no longer kept current. */
  isOver = false;
  #whole?: readonly Frame[];

  constructor(
    /** Names what was asked. */
    readonly key: string,
    readonly collection: CollectionInfo,
  ) {}

  /** Hears of each document that joins or leaves the result. */
  protected holds?(id: string, held: boolean): void;

  /** Ends with the first answer; fails when the query can't be answered. */
  abstract readonly loaded: Promise<void>;

  get documents(): Document[] {
    return [...this.entries.values()].map(entry => entry.document);
  }

  /** Shows the changes that were told by now; ends when they show, where they wait for an answer from the database. */
  abstract catchUp(): Promise<void> | undefined;

  /** Ends when the result shows all changes that were told by now; fails when the query can't be answered. */
  async current(): Promise<void> {
    await this.loaded;
    await this.catchUp();
  }

  /** The whole result, for those who start to watch. */
  get whole(): readonly Frame[] {
    this.#whole ??= this.#written();
    return this.#whole;
  }

  /** Takes over the documents that another result holds now. */
  protected takeFrom({ entries }: LiveResult): void {
    const gone = [...this.entries].filter(([id]) => !entries.has(id));
    this.take([
      ...gone.map(([id, { version }]) => ({ id, version: version + 1 })),
      ...[...entries].map(([id, entry]) => ({ id, ...entry })),
    ]);
  }

  #written(): Frame[] {
    const { id: query, collection } = this;
    const [first = [], ...others] = partsOf([...this.entries.values()], documentsAtOnce);
    const frames: Extract<ServerFrame, { kind: 'result' | 'change' }>[] = [
      { kind: 'result', query, collection: collection.name, documents: first },
      ...others.map(part => {
        const changes = part.map(({ version, document }) => ({ id: document._id, version, put: document }));
        return { kind: 'change' as const, query, changes };
      }),
    ];
    return frames.map((frame, i) => {
      const isPart = i < frames.length - 1;
      return new Frame(() => written(isPart ? { ...frame, more: true } : frame), query, isPart);
    });
  }

  /** Takes the new states of some documents (absent: no longer part of the result) and tells the watchers. */
  protected take(states: Iterable<{ id: string; version: number; document?: Document }>): void {
    const changes: QueryChange[] = [];
    for (const { id, version, document } of states) {
      const present = this.entries.get(id);
      if (present && present.version >= version) continue;
      if (!document) {
        if (!present) continue;
        this.entries.delete(id);
        this.holds?.(id, false);
        changes.push({ id, version, gone: true });
        continue;
      }
      this.entries.set(id, { version, document });
      if (!present) {
        this.holds?.(id, true);
        changes.push({ id, version, put: document });
        continue;
      }
      const steps = difference(present.document, document);
      if (steps.length) changes.push({ id, version, changes: steps });
    }
    if (!changes.length) return;
    this.#whole = undefined;
    if (!this.watchers.size) return;
    const frame = Frame.of({ kind: 'change', query: this.id, changes });
    for (const watcher of this.watchers) watcher.changed(frame);
  }
}
