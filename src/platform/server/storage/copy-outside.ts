import { Readable } from 'node:stream';
import type { ReadableStream } from 'node:stream/web';
import { askOutside } from '../outside.ts';
import { storage } from './storage.ts';

/** Stores a file of another server under this key. It is passed on as it comes, and never held whole. */
export async function copyFromOutside(address: string, key: string, maxBytes: number): Promise<void> {
  const answer = await askOutside(address, { timeoutSeconds: 120, maxBytes, streams: true });
  if (answer.status !== 200 || !answer.body) throw new Error(`${new URL(address).host} answered ${answer.status}`);
  const length = Number(answer.headers.get('content-length')) || undefined;
  await storage().put(key, Readable.fromWeb(answer.body as ReadableStream), undefined, length);
}
