/*
 * Checks the colour helpers against fixed values, and the style sheet against the class names that
 * the helpers give, so that the two can't drift apart unnoticed.
 */
import { expect, test } from 'vitest';
import { applyBorder, applyStroke, applyText, colourClassSheet } from './colour-classes.ts';
import { colorLuminance, rgb2hex, stringToHex, translateColorToHex } from './colours.ts';

// Without hasOwn in the lookup, 'constructor name' would find the constructor that the palette
// object inherits, and give 'Object'.
test.each([
  ['grey lighten-5', '#fafafa'],
  ['red darken-3', '#C62828'],
  ['yellow', '#ffeb3b'],
  ['white', '#FFFFFF'],
  ['transparent', 'transparent'],
  ['', '#FFFFFF'],
  [undefined, '#FFFFFF'],
  ['grey darken-5', undefined],
  ['constructor name', undefined],
])('the class %j is %s', (colourClass, hex) => {
  expect(translateColorToHex(colourClass)).toBe(hex);
});

// '#f9a825' by 0.4: 249 × 1.4 is cut to 255, 168 gives 235 and 37 gives 52, hence ff, eb and 34.
test.each([
  ['#f9a825', 0.4, '#ffeb34'],
  ['#1565C0', 0.4, '#1d8dff'],
  ['#fafafa', 0.4, '#ffffff'],
  ['#9e9e9e', -0.5, '#4f4f4f'],
  ['#1565C0', undefined, '#1565c0'],
  ['#abc', 0.4, '#eeffff'],
  ['#000000', -1, '#222222'],
  ['#FFFFFF', 0.4, '#dddddd'],
])('%s by %d is %s', (hex, factor, result) => {
  expect(colorLuminance(hex, factor)).toBe(result);
});

test('a text has its colour', () => {
  // The hash of 'abc' is 96354, or 0x017862, and its lowest byte comes first: 62, 78, 01.
  expect(stringToHex('abc')).toBe('#627801');
  expect(stringToHex('')).toBe('#000000');
});

test.each([
  ['rgba(249,168,37,0.3)', '#f9a825'],
  ['rgb( 1 , 2 , 3 )', '#010203'],
  ['#123456', '#123456'],
  ['rgb(1,2)', ''],
])('%s in hex is %j', (colour, hex) => {
  expect(rgb2hex(colour)).toBe(hex);
});

test('each class that a colour is given for has its rule in the sheet', () => {
  expect([applyText('yellow lighten-2'), applyText('red'), applyText(undefined)]).toEqual([
    'yellow-text text-lighten-2',
    'red-text',
    '',
  ]);
  const rules = colourClassSheet().split('\n');
  for (const [classes, declaration] of [
    ['grey lighten-5', 'background-color:#fafafa'],
    [applyText('white'), 'color:#FFFFFF'],
    [applyBorder('blue lighten-2'), 'border-color:#64B5F6'],
    [applyStroke('orange lighten-1'), 'stroke:#ffa726'],
  ]) {
    // Two classes on one element make a compound selector: 'grey lighten-5' becomes
    // '.grey.lighten-5'.
    expect(rules).toContain(`.${classes?.replace(' ', '.')}{${declaration}}`);
  }
});
