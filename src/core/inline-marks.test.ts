/*
 * Checks how texts with inline marks are drawn, cut and stripped. The first table compares both
 * outputs of parseMarkdown, the string and the React elements; the next two send a text through
 * typedMessage first, which is stricter about what counts as a mark. The last one cuts with
 * trimMarked and strips the result with withoutMarks.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import type { Marked } from './i18n/keys.ts';
import { inlineMarkup, parseMarkdown, trimMarked, withoutMarks } from './inline-marks.ts';
import { typedMessage } from './typed-message.ts';
import { asTyped } from './typed-text.ts';

/**
 * Has to equal the engine's tag to the letter, single quotes included: piecesOf finds it by
 * comparing strings.
 */
const cross = "<i class='fi-x icon-red icon-font-16'>";

// Strong is replaced before emphasis, so crossed marks first give a strong that ends while its em
// is open; the reader closes both there and ignores the late end of the em.
test.each([
  [
    '*bold* and _soft_, $under$ and ~gone~',
    '<strong>bold</strong> and <em>soft</em>, <u>under</u> and <span style="text-decoration:line-through">gone</span>',
  ],
  ['a_b_c', 'a<em>b</em>c'],
  ['**word**', '*<strong>word</strong>*'],
  ['*over\ntwo lines*', '<strong>over\ntwo lines</strong>'],
  ['*crossed _marks* close_', '<strong>crossed <em>marks</em></strong> close'],
  ['3 > 2 & 2 < 3', '3 &gt; 2 &amp; 2 &lt; 3'],
  ['one<br>two<br>three', 'one<br>two&lt;br&gt;three'],
  [`open: ${cross} yes`, 'open: <i class="fi-x icon-red icon-font-16"></i> yes'],
  ['<b>bold</b>', '&lt;b&gt;bold&lt;/b&gt;'],
  ['<img src=x onerror=alert(1)>', '&lt;img src=x onerror=alert(1)&gt;'],
  ['&lt;script&gt; Q&amp;A', '&lt;script&gt; Q&amp;A'],
  ["<i class='x' onclick='*a*'>", "&lt;i class='x' onclick='<strong>a</strong>'&gt;"],
  ['  blanks  ', 'blanks'],
])('%j reads as %s', (text, markup) => {
  expect(parseMarkdown(text, true)).toBe(markup);
  const drawn = renderToStaticMarkup(createElement('p', null, parseMarkdown(text)));
  // React writes apostrophes and line breaks in its own way. A text that has an element gets a
  // span around it, one without stays bare.
  expect(drawn.replaceAll('&#x27;', "'").replaceAll('<br/>', '<br>')).toBe(
    markup.includes('<') ? `<p><span>${markup}</span></p>` : `<p>${markup}</p>`,
  );
});

// Marks inside a number or an address stay as typed here, while a_b_c above is emphasised; between
// Chinese characters they still count.
test.each([
  ['*Bring* water, _please_!', '<strong>Bring</strong> water, <em>please</em>!'],
  ['(*two words*) and *_both_*', '(<strong>two words</strong>) and <strong><em>both</em></strong>'],
  ['请*注意*这里', '请<strong>注意</strong>这里'],
  ['anna_van_dijk@post.nl', 'anna_van_dijk@post.nl'],
  ['7*21*3 and 5 * 3 * 2', '7*21*3 and 5 * 3 * 2'],
  ['the ticket was $4 and the tea $3', 'the ticket was $4 and the tea $3'],
  ['https://a.example/_new_/b_c_d', 'https://a.example/_new_/b_c_d'],
  ['_____ __init__ **', '_____ __init__ **'],
  ['type <br> or &amp;', 'type &lt;br&gt; or &amp;amp;'],
  ['*a* '.repeat(101).trim(), '*a* '.repeat(101).trim()],
])('in a typed message %j reads as %s', (text, markup) => {
  expect(parseMarkdown(typedMessage(text), true)).toBe(markup);
});

test.each([
  ['one *two three* four', 8, '<strong>two</strong>...'],
  ['one 2*3*4 five', 8, 'one 2*3*...'],
  ['one *two', 5, 'one *...'],
])('the typed message %j cut at %i closes its marks', (text, length, end) => {
  expect(parseMarkdown(typedMessage(text, length), true)?.endsWith(end)).toBe(true);
});

test('a notice keeps its inline markup and loses the rest; a name in it stays as it is', () => {
  const name = asTyped('<b>"Tom_& Co_"</b>');
  for (const shown of [inlineMarkup(`<strong>${name}</strong>` as Marked), parseMarkdown(`*${name}*`)]) {
    expect(renderToStaticMarkup(shown)).toBe(
      '<span><strong>&lt;b&gt;&quot;Tom_&amp; Co_&quot;&lt;/b&gt;</strong></span>',
    );
  }
  // The p goes but its words stay; the script goes with its content. The span's own style gives
  // way to the line through it.
  const message =
    '<p onclick="x()">Well <strong onclick="x()">done</strong></p><script>steal()</script><span style="position:fixed">!</span>';
  expect(renderToStaticMarkup(inlineMarkup(message as Marked))).toBe(
    '<span>Well <strong>done</strong><span style="text-decoration:line-through">!</span></span>',
  );
});

// In the second row the mark opens at 4, the last character that a cut at 5 keeps, so it is
// dropped. A fox takes two units, here 8 and 9, and a cut at 9 would halve it.
test.each([
  ['one *two three* four', 8, 'one *two*...', 'one two...'],
  ['one *two three* four', 5, 'one ...', 'one ...'],
  ['one *two _three* four_', 12, 'one *two _th*_...', 'one two th...'],
  ['one *two* three', 9, 'one *two*...', 'one two...'],
  ['one *two', 20, 'one *two', 'one *two'],
  ['2 * 3 = 🦊🦊', 9, '2 * 3 = ...', '2 * 3 = ...'],
  [`${cross} <b>no</b><br>yes`, 99, `${cross} <b>no</b><br>yes`, '✗ <b>no</b>\nyes'],
])('%j cut at %i keeps its marks, and reads without them', (text, length, cut, words) => {
  expect([trimMarked(text, length), withoutMarks(trimMarked(text, length))]).toEqual([cut, words]);
});
