import { expect, test } from 'vitest';
import { write } from '#platform/shared/wire.ts';
import { writeDocument } from './documents-written.ts';

test('a document is written like any value, whatever it holds and however long it is', () => {
  const item = { _id: 'a', $made: new Date(5), gone: undefined, text: 'Straße 🎈 "\n\ud800' };
  const long = { list: Array.from({ length: 3 }, (_, i) => ({ _id: `l${i}`, text: `${i}ß`.repeat(400_000) })) };
  const cases = [{}, [], null, 'ü', { list: [item, null, [item], []], $a: { item, gone: undefined } }, long, item];
  for (const value of cases) {
    const { text, letters } = writeDocument(value);
    expect(text.toString() === write(value)).toBe(true);
    expect(letters).toBe(write(value).length);
  }
});
