import { expect, test } from 'vitest';
import { openableAddress, vimeo_parser, youtube_parser } from './addresses.ts';
import { matchesPattern, type PatternName, validateURL } from './patterns.ts';
import { randomCode, safeFileName, trimString } from './texts.ts';

const long = (length: number) => 'a'.repeat(length);

const cases: [PatternName, string[], string[]][] = [
  ['PIN', ['0123'], ['123', '12345', '12a4', '1234\n']],
  ['trovelPassword', ['Abcdef1', `A1${long(30)}`], ['abcdef1', 'ABCDEF1', 'Abcdefg', 'Abc12', `A1${long(31)}`]],
  ['video_length', ['1', '30'], ['0', '31', '01', '']],
  ['video_length_extended', ['60'], ['61', '0']],
  ['wikitude_target_name', ['Old_town gate-2', long(28)], ['', long(29), 'gate.1', 'é']],
  [
    'URL',
    [
      'http://example.com',
      'https://www.example.co.uk:8080/a?b=c#d',
      'https://müller.de/straße',
      'https://my_files.s3.example.com/x',
    ],
    [
      'example.com',
      'javascript:alert(1)',
      'https://example',
      'https://a.com@evil.com',
      'https://a b.com',
      'ftp://example.com',
    ],
  ],
  ['alpha_numeric', ['grün7'], ['dark red', 'a-b', '']],
  ['HTTPS', ['https://example.com/hook'], ['http://example.com/hook']],
  ['email', ['jan.de-vries+tour@example.co.uk'], ['jan', 'jan@', 'jan@example', 'a@b.nl, c@d.nl', 'a b@c.nl']],
];

test.each(cases)('the pattern %s tells right from wrong', (name, right, wrong) => {
  expect(right.filter(value => !matchesPattern(name, value))).toEqual([]);
  expect(wrong.filter(value => matchesPattern(name, value))).toEqual([]);
});

test('a link that may be left out must be encrypted', () => {
  expect([undefined, '', 'https://example.com'].every(validateURL)).toBe(true);
  expect(validateURL('http://example.com')).toBe(false);
});

test.each([
  ['https://example.com/a b', 'https://example.com/a%20b'],
  ['www.example.com:8080/tour', 'https://www.example.com:8080/tour'],
  ['mailto:host@example.com', 'mailto:host@example.com'],
  ['tel:+31201234567', 'tel:+31201234567'],
  ['javascript:alert(1)', undefined],
  [' JavaScript:alert(1)', undefined],
  ['java\nscript:alert(1)', undefined],
  ['data:text/html,hello', undefined],
  ['file:///etc/passwd', undefined],
  ['/path', undefined],
  ['', undefined],
])('the typed address %j opens %s', (typed, opened) => {
  expect(openableAddress(typed)).toBe(opened);
});

test('a video is known by every usual form of its address', () => {
  for (const address of [
    'https://www.youtube.com/watch?list=x&v=Ab3-_fghijk',
    'youtu.be/Ab3-_fghijk?t=4',
    'https://m.youtube.com/shorts/Ab3-_fghijk',
    'https://www.youtube-nocookie.com/embed/Ab3-_fghijk',
  ]) {
    expect(youtube_parser(address)).toBe('Ab3-_fghijk');
  }
  for (const address of [
    'https://vimeo.com/76979871/abc',
    'player.vimeo.com/video/76979871',
    'https://vimeo.com/channels/x/76979871',
    'https://vimeo.com/showcase/1234567/video/76979871',
    'https://vimeo.com/album/1234567/video/76979871',
    'https://vimeo.com/groups/1234567/videos/76979871',
    'https://vimeo.com/user1/review/76979871/8272103f6e',
  ]) {
    expect(vimeo_parser(address)).toBe('76979871');
  }
  for (const unlisted of ['https://vimeo.com/76979871/8272103f6e', 'player.vimeo.com/video/76979871?h=8272103f6e']) {
    expect(vimeo_parser(unlisted)).toBe('76979871/8272103f6e');
  }
  for (const other of [
    'Ab3-_fghijk',
    'https://example.com/watch?v=Ab3-_fghijk',
    'https://vimeo.com/showcase/1234567',
    '',
  ]) {
    expect(youtube_parser(other) || vimeo_parser(other)).toBe('');
  }
});

test('texts are cut, named and coded', () => {
  expect([
    trimString('abcd', 4),
    trimString('abcde', 4),
    trimString('abcde', 4, true),
    trimString(undefined, 4),
  ]).toEqual(['abcd', 'abcd...', 'abcd', undefined]);
  expect(safeFileName('..my photo (1)/é.png')).toBe('.myphoto(1).png');
  expect(safeFileName('.my photo (1).png', 'wikitude')).toBe('.myphoto1.png');
  expect(randomCode(200)).toMatch(/^[A-Z2-9]{200}$/);
});
