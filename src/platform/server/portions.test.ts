import { expect, test } from 'vitest';
import { write } from '#platform/shared/wire.ts';
import { inPortions, writeInPortions } from './portions.ts';

test('others have their turns while long work goes on', async () => {
  let turns = 0;
  const others = setInterval(() => turns++, 1);
  await inPortions(Array(30), () => {
    for (const end = performance.now() + 2; performance.now() < end; );
  });
  clearInterval(others);
  expect(turns).toBeGreaterThan(5);
});

test('what is written in portions reads the same', async () => {
  const rows = Array.from({ length: 250 }, (_, i) => ({ i, at: new Date(i), $x: i % 2 ? undefined : null }));
  for (const value of [undefined, rows, { $rows: rows, none: undefined, inner: { rows: [...rows, undefined] } }]) {
    expect(await writeInPortions(value)).toBe(write(value));
  }
});
