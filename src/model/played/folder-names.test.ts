import { expect, test } from 'vitest';
import { folderNames } from './folder-names.ts';

test.each([
  [
    ['🎉🎉', '🦊🦊', '👩🏽‍🚀 हिन्दी', '🇳🇱'],
    ['🎉🎉', '🦊🦊', '👩🏽‍🚀 हिन्दी', '🇳🇱'],
  ],
  [
    ['Foxes', 'FOXES', 'foxes 2', 'foxes'],
    ['Foxes', 'FOXES 2', 'foxes 2 2', 'foxes 3'],
  ],
  [
    ['con', 'CON', 'Lpt1', 'Console'],
    ['con 2', 'CON 3', 'Lpt1 2', 'Console'],
  ],
  [
    ['../x', 'a\nb', 'a:b', '  ', '?'],
    ['_x', 'a_b', 'a_b 2', '_', '_ 2'],
  ],
])('teams %j have the folders %j', (names, folders) => {
  expect(folderNames(names)).toEqual(folders);
});
