import { expect, test } from 'vitest';
import { withoutPlace } from './without-place.ts';

/** A part of a film: its length, its name and what it holds. */
function part(name: string, content: string, hasLongLength = false): Uint8Array<ArrayBuffer> {
  const head = hasLongLength ? 16 : 8;
  const bytes = new Uint8Array(head + content.length);
  const view = new DataView(bytes.buffer);
  view.setUint32(0, hasLongLength ? 1 : bytes.length);
  if (hasLongLength) view.setBigUint64(8, BigInt(bytes.length));
  const put = (text: string, at: number) =>
    bytes.set(
      Array.from(text, sign => sign.charCodeAt(0)),
      at,
    );
  put(name, 4);
  put(content, head);
  return bytes;
}

test.each([
  ['+52.3702+004.8952/', '+00.0000+000.0000/'],
  ['-33.8568+151.2153+012.345/', '-00.0000+000.0000+000.000/'],
])('a film leaves without the place %s', async (place, nowhere) => {
  const film = (written: string) => [
    part('ftyp', 'isom'),
    part('mdat', 'pictures +52.3702+004.8952/', true),
    part('moov', `1.25 ©xyz${written} 2027-01-02`),
    part('free', ''),
  ];
  const sent = await withoutPlace(new File(film(place), 'film.mp4', { type: 'video/mp4' }));
  expect([sent.name, sent.type]).toEqual(['film.mp4', 'video/mp4']);
  expect(await sent.text()).toBe(await new Blob(film(nowhere)).text());
});

test('a film of another form stays as it is', async () => {
  const film = new File(['\x1aE\xdf\xa3 webm +52.3702+004.8952/'], 'film.webm');
  expect(await withoutPlace(film)).toBe(film);
});
