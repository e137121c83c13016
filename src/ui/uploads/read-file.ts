import { holdPage } from '#platform/client/held-page.ts';

interface ReadOptions {
  /** Milliseconds to wait before the file is read. */
  after: number;
  onProgress?(read: number): void;
  signal?: AbortSignal;
}

/** Reads a file of the phone into memory. Such files are the app's own: only a FileReader knows how. */
export const readFile = (file: File, options: ReadOptions): Promise<ArrayBuffer> => holdPage(read(file, options));

async function read(file: File, { after, onProgress, signal }: ReadOptions): Promise<ArrayBuffer> {
  await new Promise(resolve => setTimeout(resolve, after));
  signal?.throwIfAborted();
  return new Promise((done, failed) => {
    const reader = new FileReader();
    reader.onprogress = ({ loaded, total }) => onProgress?.(loaded / total);
    reader.onload = () => done(reader.result as ArrayBuffer);
    reader.onerror = () => failed(reader.error);
    reader.onabort = () => failed(reader.error);
    signal?.addEventListener('abort', () => reader.abort());
    reader.readAsArrayBuffer(file);
  });
}
