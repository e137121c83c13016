import { fstatSync, fsync, fsyncSync } from 'node:fs';
import type { PGlite } from '@electric-sql/pglite';
import { NodeFS } from '@electric-sql/pglite/nodefs';

interface Node {
  name: string;
  parent: Node;
}

interface Stream {
  node: Node;
  /** The open file's number in the system. */
  nfd: number;
}

/** What PGlite's file system does in a folder of this machine. */
interface FolderOperations {
  stream_ops: {
    write(stream: Stream, buffer: Int8Array, offset: number, length: number, position: number): number;
    close(stream: Stream): void;
    setattr(stream: Stream, change: { size?: number }): void;
    fsync?(stream: Stream): number;
  };
  node_ops: {
    rename(node: Node, folder: Node, name: string): void;
    unlink(folder: Node, name: string): void;
    setattr(node: Node, change: { size?: number }): void;
  };
  tryFSOperation<T>(work: () => T): T;
}

type Options = Parameters<NodeFS['init']>[1];
type Module = PGlite['Module'];

const flush = (file: number) => new Promise<void>((done, fail) => fsync(file, error => (error ? fail(error) : done())));
const emptyPage = Buffer.alloc(8192);

const isLog = ({ node }: Stream) => node.parent.name === 'pg_wal';

/**
 * The embedded database's files. PGlite by itself never flushes them, so that a power cut would lose what was answered.
 *
 * PostgreSQL flushes its log at each commit and would stop the whole process meanwhile. Here the log's flushes wait for
 * `flushed`, which serves many commits at once beside other work. All other files rely on the log: before one of them
 * changes, the log is flushed at once.
 */
export class FlushedFiles extends NodeFS {
  /** Open files of the log whose flush waits, each with the number of the latest one. */
  readonly #waiting = new Map<number, number>();
  #count = 0;
  #flushing?: number;
  #running = Promise.resolve();
  #next?: Promise<void>;

  /** `onAbort` is called when the database gives up, in the middle of whatever it was asked. */
  constructor(
    folder: string,
    readonly onAbort: () => void,
  ) {
    super(folder);
  }

  /** Ends when all that was committed before is on the disk. */
  flushed(): Promise<void> {
    if (!this.#waiting.size) return Promise.resolve();
    // The flush that runs may have begun before the last commit.
    this.#next ??= this.#running.then(() => {
      this.#next = undefined;
      this.#running = this.#flush();
      return this.#running;
    });
    return this.#next;
  }

  async #flush(): Promise<void> {
    for (const [file, count] of [...this.#waiting]) {
      if (!this.#waiting.has(file)) continue;
      this.#flushing = file;
      await flush(file);
      this.#flushing = undefined;
      if (this.#waiting.get(file) === count) this.#waiting.delete(file);
    }
  }

  #flushLog(): void {
    for (const file of this.#waiting.keys()) fsyncSync(file);
    this.#waiting.clear();
  }

  override async init(database: PGlite, given: Options): ReturnType<NodeFS['init']> {
    const adapt = (module: Module) => this.#adapt(module.NODEFS as unknown as FolderOperations);
    const onAbort = () => {
      // PGlite would go on asking a database that has given up, without end. This error gets through to whoever asked.
      database.Module.stackRestore = () => {
        throw new Error('The database gave up.');
      };
      this.onAbort();
    };
    return super.init(database, { ...given, onAbort, preRun: [...(given.preRun ?? []), adapt] });
  }

  #adapt({ stream_ops: streams, node_ops: nodes, tryFSOperation: attempt }: FolderOperations): void {
    const flushLog = () => attempt(() => this.#flushLog());
    const { write, close } = streams;
    streams.write = (stream, buffer, offset, length, position) => {
      // Tables grow by empty pages, which don't rely on the log.
      const bytes = Buffer.from(buffer.buffer, buffer.byteOffset + offset, length);
      if (!isLog(stream) && !emptyPage.equals(bytes)) flushLog();
      return write(stream, buffer, offset, length, position);
    };
    streams.fsync = stream => {
      if (isLog(stream)) {
        this.#waiting.set(stream.nfd, ++this.#count);
        return 0;
      }
      flushLog();
      // Windows flushes no folders.
      if (process.platform !== 'win32' || !fstatSync(stream.nfd).isDirectory()) attempt(() => fsyncSync(stream.nfd));
      return 0;
    };
    streams.close = stream => {
      if (this.#waiting.has(stream.nfd)) flushLog();
      // Another file must not get this one's number while a flush still names it.
      if (this.#flushing === stream.nfd) this.#running.then(() => close(stream)).catch(() => {});
      else close(stream);
    };
    for (const operations of [streams, nodes]) {
      const { setattr } = operations;
      operations.setattr = (place: never, change: { size?: number }) => {
        if (change.size !== undefined) flushLog();
        setattr(place, change);
      };
    }
    const { rename, unlink } = nodes;
    nodes.rename = (...args) => {
      flushLog();
      rename(...args);
    };
    nodes.unlink = (...args) => {
      flushLog();
      unlink(...args);
    };
  }
}
