/*
 * Checks that an export file survives writing and reading, and that damaged files are refused with
 * a reason that helps to find the damage. The tests start from the small game that exported() puts
 * together; most then change one thing in it or in its JSON text before readExportFile gets it.
 */
import { expect, test } from 'vitest';
import { readExportFile, writeExportFile } from './export-file.ts';
import { gameType, sampleGame } from './sample-game.ts';

const exported = () => {
  const { properties, triggers, actions } = sampleGame();
  return {
    gameType: gameType(),
    gameTypeProperties: properties,
    gameTypeEvents: triggers,
    gameTypeEventActions: actions,
    icons: [{ _id: 'icon', url: 'https://files.example/icon.png' }],
  };
};

test('an exported game is read as it was written', () => {
  expect(readExportFile(writeExportFile(exported()))).toEqual(exported());
});

test('a tour without scores is read, too', () => {
  expect(readExportFile(writeExportFile({ ...exported(), gameTypeProperties: [] })).gameTypeProperties).toEqual([]);
});

test('dates and numbers may come as tagged records', () => {
  // With a string as its pattern, replace changes the first match alone. The game type stands
  // first in the text, so its version and user are hit, not those of an element.
  const text = JSON.stringify(exported())
    .replace('"version":7', '"version":{"$numberInt":"7"}')
    .replace('"user":"author"', '"user":"author","seen":{"$date":"2024-05-01T00:00:00Z"}');
  expect(readExportFile(text).gameType).toEqual({ ...gameType(), seen: new Date('2024-05-01T00:00:00Z') });
});

// Each row gives the damage and a part of the expected message. The 1001 triggers may be empty
// records because their number is checked before their fields: the limit is what gets reported,
// not a missing id.
test.each<[string, (file: ReturnType<typeof exported>) => unknown, string]>([
  ['no game type', file => ({ ...file, gameType: undefined }), 'Invalid import file [403]'],
  ['no actions', file => ({ ...file, gameTypeEventActions: [] }), 'Invalid import file [403]'],
  [
    'an unknown kind',
    ({ ...file }) => JSON.parse(JSON.stringify(file).replace('"askphoto"', '"askfoto"')),
    'gameTypeEventActions.4.actionType: is no kind of action',
  ],
  [
    'a damaged setting',
    ({ ...file }) => JSON.parse(JSON.stringify(file).replace('{"en":"Left"}', '7')),
    'gameTypeEventActions.0.genericProperties.options.0.key',
  ],
  [
    'more triggers than a game may have',
    file => ({ ...file, gameTypeEvents: Array(1001).fill({}) }),
    'A game type holds up to 1000 triggers and 5000 actions.',
  ],
  ['one id twice', file => ({ ...file, icons: [...file.icons, ...file.icons] }), 'icons: icon stands there twice'],
  [
    'parts of another game',
    file => ({ ...file, gameType: gameType({ _id: 'other' }) }),
    'score belongs to another game',
  ],
])('a file with %s is refused, and the reason says so', (_, damage, reason) => {
  // Stringifying drops fields that are undefined, so the row without a game type yields a file
  // that lacks the key.
  expect(() => readExportFile(JSON.stringify(damage(exported())))).toThrow(reason);
});

test('a file that is nested deep is refused', () => {
  // Sixty lists within each other, under a key that the schema doesn't know: depth is checked on
  // the whole file before the schema sees it.
  const seen = JSON.parse(`${'['.repeat(60)}${']'.repeat(60)}`);
  expect(() => readExportFile(JSON.stringify({ ...exported(), seen }))).toThrow('nested too deep');
});

test('what is no JSON is no export file', () => expect(() => readExportFile('{')).toThrow('Invalid import file'));
