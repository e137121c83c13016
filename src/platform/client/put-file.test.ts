import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Client } from './client.ts';
import { putFile } from './put-file.ts';
import { Upload } from './upload.ts';

/** A browser's request on a line on which the test says what happens. */
class Line {
  static onSend: (line: Line) => void = () => {};
  upload: { onprogress?(event: { loaded: number }): void } = {};
  onloadend = () => {};
  status = 0;
  sent = new Blob();
  open() {}
  setRequestHeader() {}
  abort() {
    this.onloadend();
  }
  send(file: Blob) {
    this.sent = file;
    Line.onSend(this);
  }
  end(status: number) {
    this.status = status;
    this.onloadend();
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('XMLHttpRequest', Line);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const photoOf = (bytes: number) => new File([new Uint8Array(bytes)], 'photo.jpg');

test.each([
  ['nothing', 0, 45],
  ['half of it', 150_000, 45],
  ['all of it, which may still be leaving', 300_000, 145],
])('a line that has taken %s is given up after a while', async (_what, loaded, seconds) => {
  Line.onSend = line => loaded && line.upload.onprogress?.({ loaded });
  const ended = vi.fn();
  void putFile('/', {}, photoOf(300_000), () => {}, new AbortController().signal).then(ended);
  await vi.advanceTimersByTimeAsync((seconds - 1) * 1000);
  expect(ended).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2000);
  expect(ended).toHaveBeenCalledWith(0);
});

test('only a line that breaks in the middle of a file asks for a smaller one', async () => {
  const client = {
    options: { url: 'http://server' },
    call: async () => ({ url: '/put', headers: {}, address: 'stored' }),
  };
  const happens: [left: number, status: number][] = [
    [5, 0],
    [10, 503],
    [0, 0],
    [5, 0],
    [5, 200],
  ];
  const sizes: number[] = [];
  Line.onSend = line => {
    const [left, status] = happens[sizes.length] ?? [0, 200];
    sizes.push(line.sent.size);
    if (left) line.upload.onprogress?.({ loaded: left });
    line.end(status);
  };
  const upload = new Upload({ name: 'photos', maxBytes: 100 }, undefined, client as unknown as Client);
  const sending = upload.send(photoOf(10), undefined, async breaks => photoOf(10 - breaks));
  await vi.advanceTimersByTimeAsync(60_000);
  expect([await sending, sizes]).toEqual(['stored', [10, 9, 9, 9, 8]]);
});
