/*
 * Compares the text made of a mail's HTML with the exact text expected, then times one very long
 * input.
 */
import { expect, test } from 'vitest';
import { plainText } from './plain-text.ts';

// The second "Bill" goes because it equals the block before it, and an address already shown isn't
// added again. A link without words gives nothing.
test.each([
  ['<table><tr><td>1</td><td>A &amp; &#60;b&#62;</td></tr><tr><td>2</td><td>C</td></tr></table>', '1  A & <b>\n2  C'],
  [
    '<td>Bill</td><h2>Bill</h2><p>For\n  you<br>and me</p><ul><li>one</li><li>two</li></ul>',
    'Bill\n\nFor you\nand me\n\n- one\n- two',
  ],
  [
    '<a href="https://a.example/?a=1&#38;b=2">Look</a> at <a href="https://b.example">https://b.example</a>',
    'Look: https://a.example/?a=1&b=2 at https://b.example',
  ],
  [
    '<a href="https://a.example"><img src="x" alt="Photo 1" width="9"></a><a href="#"><img alt=""></a>',
    'Photo 1: https://a.example',
  ],
])('%s reads as text', (html, text) => {
  expect(plainText(html)).toBe(text);
});

test('a long text full of links costs no more than its length', () => {
  const html = '<a href="https://a.example">here</a> '.repeat(20_000);
  const start = performance.now();
  expect(plainText(html)).toHaveLength(20_000 * 'here: https://a.example '.length - 1);
  expect(performance.now() - start).toBeLessThan(5000);
});
