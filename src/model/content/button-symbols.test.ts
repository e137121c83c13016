import { faArrowDown19, faBolt, faHandFist, faXmark } from '@fortawesome/free-solid-svg-icons';
import { expect, test } from 'vitest';
import { drawSymbol } from './button-symbols.server.ts';

test.each([
  ['hand-fist', faHandFist],
  [' fa-solid fa-hand-fist ', faHandFist],
  ['arrow-down-1-9', faArrowDown19],
  // The symbol's former name.
  ['times', faXmark],
  ['no such thing', faBolt],
  ['', faBolt],
])('the symbol "%s"', async (name, { icon }) => {
  expect(await drawSymbol(name)).toContain(`d="${icon[4]}"`);
});
