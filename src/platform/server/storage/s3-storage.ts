import { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import type { ReadableStream } from 'node:stream/web';
import { setTimeout as sleep } from 'node:timers/promises';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import type { ServerSettings } from '../server.ts';
import { type AwsAccess, signedAddress } from './aws-signature.ts';
import { checkKey, closedPrefixes, type FileStorage, isOpen, type StoredFile } from './file-storage.ts';
import { fileType } from './file-types.ts';

/**
 * Seconds for which a ticket holds, by the clocks of both, until the sending begins. It ends soon because the storage
 * can't know whose content has to stay.
 */
const ticketSeconds = 15 * 60;

const readable = { 'x-amz-acl': 'public-read' };

/** Seconds that the storage gets to answer, and one more for each so many bytes that it is sent. */
const patienceSeconds = 30;
const slowestBytes = 20_000;

/** Milliseconds before each further try: a busy storage wants to be asked again. */
const pausesMs = [200, 1000, 3000];

interface Request {
  headers?: Record<string, string>;
  body?: Uint8Array | string | Readable;
}

/**
 * One bucket of Amazon's object storage, or of one that speaks its language. Pages of other origins send files there and
 * read pictures, so it has to allow GET and PUT (CORS), and its objects may be made public.
 */
export class S3Storage implements FileStorage {
  readonly base: string;
  readonly #bucket: string;
  readonly #access: AwsAccess;

  constructor({ private: hidden, public: shown }: ServerSettings) {
    const { S3_BUCKET, S3_ENDPOINT, S3_REGION: region = 'eu-west-1' } = hidden;
    const { AWS_ACCESS_KEY_ID, AWS_SECRET_ACCESS_KEY } = hidden;
    if (!S3_BUCKET || !AWS_ACCESS_KEY_ID || !AWS_SECRET_ACCESS_KEY) {
      throw new Failure('settings', 'S3_BUCKET needs AWS_ACCESS_KEY_ID and AWS_SECRET_ACCESS_KEY beside it');
    }
    this.#bucket = S3_ENDPOINT ? `${S3_ENDPOINT}/${S3_BUCKET}` : `https://${S3_BUCKET}.s3.${region}.amazonaws.com`;
    this.#access = { accessKeyId: AWS_ACCESS_KEY_ID, secretAccessKey: AWS_SECRET_ACCESS_KEY, region };
    this.base = shown.S3_BASE_URL ?? this.#bucket;
  }

  /** The storage wants to know the length first: a stream without one is held in memory. */
  async put(
    key: string,
    body: Uint8Array | string | Readable,
    type = fileType(key).type,
    length?: number,
  ): Promise<void> {
    const content = body instanceof Readable && length === undefined ? await buffer(body) : body;
    const size = content instanceof Readable && { 'content-length': String(length) };
    const headers = { 'content-type': type, ...size, ...(isOpen(key) && readable) };
    await this.#ask('PUT', this.#addressOf(key), { headers, body: content });
  }

  async length(key: string): Promise<number | undefined> {
    const answer = await this.#askFor('HEAD', key);
    return answer && Number(answer.headers.get('content-length'));
  }

  async read(key: string): Promise<Readable | undefined> {
    const answer = await this.#askFor('GET', key);
    if (!answer) return undefined;
    const content = Readable.from(this.#contentOf(key, answer), { objectMode: false });
    // A file that is closed before anybody reads it would hold its connection.
    return content.once('close', () => void answer.body?.cancel().catch(() => {}));
  }

  /** A file as it comes. One that breaks off in the middle goes on from there. */
  async *#contentOf(key: string, first: Response): AsyncGenerator<Uint8Array> {
    let answer = first;
    let read = 0;
    for (let breaks = 1; ; breaks++) {
      try {
        for await (const chunk of answer.body as ReadableStream<Uint8Array>) {
          read += chunk.length;
          yield chunk;
        }
        return;
      } catch (error) {
        if (breaks > pausesMs.length) throw error;
        answer = await this.#ask('GET', this.#addressOf(key), { headers: { range: `bytes=${read}-` } });
        if (answer.status !== 206) throw error;
      }
    }
  }

  async remove(key: string): Promise<void> {
    await this.#askFor('DELETE', key);
  }

  async list(prefix: string): Promise<StoredFile[]> {
    const found: StoredFile[] = [];
    for (let next: string | undefined = ''; next !== undefined; ) {
      const address = new URL(`${this.#bucket}/`);
      const query = { 'list-type': '2', prefix, ...(next && { 'continuation-token': next }) };
      address.search = new URLSearchParams(query).toString();
      const page: string = await (await this.#ask('GET', address)).text();
      for (const entry of page.split('<Contents>').slice(1)) {
        const storedAt = Date.parse(textIn(entry, 'LastModified') ?? '') || undefined;
        found.push({ key: textIn(entry, 'Key') ?? '', length: Number(textIn(entry, 'Size')), storedAt });
      }
      next = textIn(page, 'NextContinuationToken');
    }
    return found;
  }

  ticket(key: string, length: number) {
    const headers = { 'content-type': fileType(key).type, ...(isOpen(key) && readable) };
    // Clients send the length by themselves.
    const signed = { ...headers, 'content-length': String(length) };
    const url = signedAddress('PUT', this.#addressOf(key), this.#access, { headers: signed, seconds: ticketSeconds });
    return { url, headers };
  }

  /** Fails when people's files can't be stored: by a wrong key, or a bucket that refuses files that anybody may read. */
  async tryOpenFile(): Promise<void> {
    // The test file lies beside a closed folder, where the account surely has to write.
    const folders = closedPrefixes().map(prefix => prefix.slice(0, prefix.lastIndexOf('/', prefix.length - 2) + 1));
    const key = `${folders.find(Boolean) ?? ''}trial-${randomId()}`;
    await this.put(key, 'The server has tried whether it can store files.');
    await this.remove(key);
  }

  /**
   * The closed prefixes below which anybody can read a file all the same: not every storage knows access lists for
   * single files. Tries it with a file that tells nothing.
   */
  async openedPrefixes(): Promise<string[]> {
    const opened: string[] = [];
    // One after the other: storages that keep files in folders stumble over two that go from the same at once.
    for (const prefix of closedPrefixes()) {
      const key = `${prefix}trial-${randomId()}`;
      await this.put(key, 'Only the server should be able to read this.');
      try {
        const bases = new Set([this.#bucket, this.base]);
        const readable = await Promise.all(Array.from(bases, base => isReadable(`${base}/${key}`)));
        if (readable.includes(true)) opened.push(prefix);
      } finally {
        await this.remove(key);
      }
    }
    return opened;
  }

  #addressOf(key: string): URL {
    checkKey(key);
    return new URL(`${this.#bucket}/${key}`);
  }

  /** Sends a request for a key; gives nothing when there is no such file. */
  #askFor(method: string, key: string): Promise<Response | undefined> {
    return this.#ask(method, this.#addressOf(key)).catch(error => {
      if (error instanceof Refusal && error.status === 404) return undefined;
      throw error;
    });
  }

  async #ask(method: string, address: URL, request: Request = {}): Promise<Response> {
    // A stream can be sent only once.
    const pauses = request.body instanceof Readable ? [] : pausesMs;
    for (const pause of pauses) {
      try {
        return await this.#askOnce(method, address, request);
      } catch (error) {
        if (!mayPass(error)) throw error;
        await sleep(pause);
      }
    }
    return this.#askOnce(method, address, request);
  }

  async #askOnce(method: string, address: URL, { headers = {}, body }: Request): Promise<Response> {
    const url = signedAddress(method, address, this.#access, { headers });
    const length = Number(headers['content-length'] ?? (body instanceof Readable ? 0 : (body?.length ?? 0)));
    const waiting = new AbortController();
    const seconds = patienceSeconds + length / slowestBytes;
    const limit = setTimeout(() => waiting.abort(new Error('The object storage is silent')), seconds * 1000);
    const answer = await fetch(url, {
      method,
      headers,
      body: body as BodyInit | undefined,
      duplex: 'half',
      signal: waiting.signal,
    } as RequestInit).finally(() => clearTimeout(limit));
    if (!answer.ok) throw new Refusal(answer.status, await answer.text(), method, address);
    return answer;
  }
}

async function isReadable(address: string): Promise<boolean> {
  const { ok, body } = await fetch(address, { signal: AbortSignal.timeout(20_000) });
  await body?.cancel();
  return ok;
}

class Refusal extends Error {
  constructor(
    readonly status: number,
    said: string,
    method: string,
    { pathname }: URL,
  ) {
    const [code = '', reason] = ['Code', 'Message'].map(element => textIn(said, element));
    super(`The object storage answered ${status} ${code} to ${method} ${pathname}${reason ? `: ${reason}` : ''}`);
  }
}

/** Whether another try may help: the storage was busy, or the connection broke. One that is silent has had its time. */
const mayPass = (error: unknown): boolean =>
  error instanceof Refusal ? error.status >= 500 || error.status === 429 : error instanceof TypeError;

/** An element's text in the storage's XML, in which the keys that exist need one sign written in another way. */
const textIn = (xml: string, element: string): string | undefined =>
  new RegExp(`<${element}>([^<]*)</${element}>`).exec(xml)?.[1]?.replace(/&(#x27|#39|apos);/g, "'");
