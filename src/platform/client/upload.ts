import { observable, runInAction } from 'mobx';
import type { z } from 'zod';
import { Failure } from '#platform/shared/failures.ts';
import { checkFile, type FileLimits } from '#platform/shared/file-limits.ts';
import { randomId } from '#platform/shared/ids.ts';
import type { requestUpload } from '#platform/shared/upload-directives.ts';
import { read, write } from '#platform/shared/wire.ts';
import type { Client } from './client.ts';
import { holdPage } from './held-page.ts';
import { pageClient } from './page.ts';
import { putFile } from './put-file.ts';
import { remote } from './remote.ts';

/** The statuses of a storage that is busy, or has waited too long for the file. Other refusals would come again. */
const passing = [400, 408, 429];

/** Seconds before each further try of a file that didn't arrive. */
const waits = [1, 2, 4, 8, 15, 30, 30];

const aborted = () => new Failure('Aborted', 'The upload was cancelled');

/** An upload directive, or its name and limits alone for pages that have to load quickly. */
interface Directive<S> extends FileLimits {
  readonly name: string;
  readonly meta?: S;
}

/** Sends files by one directive, with what is said about them fixed when it is made. */
export class Upload<S extends z.ZodType> {
  readonly #meta: unknown;
  readonly #progress = observable.box<number>();
  readonly #running = new Set<AbortController>();

  constructor(
    readonly directive: Directive<S>,
    meta: z.input<S>,
    readonly client: Client = pageClient(),
  ) {
    this.#meta = read(write(meta));
  }

  /** How much of the last file has been sent, from 0 to 1; nothing when none is on its way. Observed. */
  get progress(): number | undefined {
    return this.#progress.get();
  }

  /**
   * Gives the address of the stored file. A bad line is tried again and again for some minutes; `afterBreaks` gives what to
   * send on one that has broken so many times in the middle of the file.
   */
  async send(
    file: File,
    onProgress?: (sent: number) => void,
    afterBreaks: (breaks: number) => Promise<File> = async () => file,
  ): Promise<string> {
    checkFile(this.directive, file);
    const running = new AbortController();
    this.#running.add(running);
    const tell = (sent: number) => {
      if (running.signal.aborted) return;
      runInAction(() => this.#progress.set(sent));
      onProgress?.(sent);
    };
    tell(0);
    try {
      return await Promise.race([this.#send(file, tell, running.signal, afterBreaks), whenAborted(running.signal)]);
    } finally {
      this.#running.delete(running);
      running.abort();
      if (!this.#running.size) runInAction(() => this.#progress.set(undefined));
    }
  }

  /** The file that is on its way fails with the code "Aborted". */
  abort(): void {
    for (const running of this.#running) running.abort();
  }

  async #send(
    whole: File,
    tell: (sent: number) => void,
    signal: AbortSignal,
    afterBreaks: (breaks: number) => Promise<File>,
  ): Promise<string> {
    const ask = remote<typeof requestUpload>('requestUpload', { client: this.client });
    const id = randomId();
    let file = whole;
    let breaks = 0;
    for (let tries = 0; ; tries++) {
      const described = { id, name: file.name, type: file.type, size: file.size };
      // Without a connection this call waits, so that the file starts when there is one.
      const ticket = await ask(this.directive.name, described, this.#meta);
      signal.throwIfAborted();
      const url = new URL(ticket.url, this.client.options.url).href;
      let left = 0;
      const progressed = (sent: number) => {
        left = sent;
        tell(sent);
      };
      const status = await putFile(url, ticket.headers, file, progressed, signal);
      signal.throwIfAborted();
      if (status >= 200 && status < 300) return ticket.address;
      const wait = waits[tries];
      const isRefused = status >= 400 && status < 500 && !passing.includes(status);
      if (isRefused || !wait) throw new Failure(status || 'connection-lost', 'The file could not be stored');
      await new Promise(resolve => setTimeout(resolve, wait * 1000));
      if (!status && left) file = await afterBreaks(++breaks);
    }
  }
}

/** Sends a file that nothing but this page has, and gives its address. */
export const sendFile = <S extends z.ZodType>(directive: Directive<S>, meta: z.input<S>, file: File): Promise<string> =>
  holdPage(new Upload(directive, meta).send(file));

const whenAborted = (signal: AbortSignal): Promise<never> =>
  new Promise((_resolve, reject) => {
    signal.addEventListener('abort', () => reject(aborted()));
  });
