/*
 * Checks that copying a game's elements moves their references to the new ids and leaves the rest
 * alone. Each test makes a sample game, lets copyElements copy it with ids that namingCopies
 * predicts ("quiz" becomes "new-quiz"), and compares the outcome with an expectation built apart
 * from the copying code. One test hands the resulting id maps on to repointLocation; another
 * copies chosen triggers within their own game, where references to elements outside the choice
 * must stay.
 */
import { expect, test } from 'vitest';
import { gameOfType } from '../places/copy-model.ts';
import type { Location } from '../places/locations.ts';
import { copyElements, elementsOf, repointLocation } from './copying.ts';
import type { Elements } from './in-use.ts';
import { gameType, sampleGame } from './sample-game.ts';

/** Ids that tell what they are copies of: the order of the calls is that of the elements. */
function namingCopies({ properties, triggers, actions }: Elements) {
  // Holds as long as copyElements asks for the ids of properties first, then triggers, then
  // actions, each in list order. Another order there would give elements each other's names.
  const ids = [...properties, ...triggers, ...actions].map(({ _id }) => `new-${_id}`);
  return () => ids.shift() ?? '';
}

/** The game as its own copy would be: every id of an element has become that of the copy. */
function expectedCopy(game: unknown, renamed: readonly string[]): unknown {
  // The quotes make whole strings match: "score" becomes "new-score", while a longer text that
  // contains the word stays.
  const ids = new RegExp(`"(${renamed.join('|')})"`, 'g');
  // A name may read just like an id and is then renamed by mistake; this takes the "new-" off
  // again.
  const names = /"(eventName|propertyName)":{"en":"new-/g;
  return JSON.parse(
    JSON.stringify(game).replace(ids, '"new-$1"').replace(names, '"$1":{"en":"').replaceAll('"game"', '"copy"'),
  );
}

const idsOf = (game: ReturnType<typeof sampleGame>) =>
  Object.values(game)
    .flat()
    .map(({ _id }) => _id);

test('every reference of a copied game names the copy, and the source stays as it was', () => {
  const source = sampleGame();
  const { ids, ...copy } = copyElements(source, 'copy', namingCopies(source));
  expect(copy).toEqual(expectedCopy(sampleGame(), idsOf(source)));
  expect(source).toEqual(sampleGame());
});

test('the Locations of a copied game carry the ids of its elements', () => {
  const game = sampleGame();
  const location: Location = {
    ...gameOfType(gameType(), game),
    _id: 'place',
    _groupId: ['acme'],
    gameName: { en: 'Quay' },
    user: 'author',
    created: 1,
    lastUpdated: 1,
  };
  // The ids returned here also drive repointLocation, so both results must agree element by
  // element; a Location keeps its triggers under "events".
  const { ids, properties, triggers, actions } = copyElements(game, 'copy', namingCopies(game));
  const copy = repointLocation(location, 'copy', ids);
  expect(copy).toMatchObject({ gameTypeId: 'copy', gameName: { en: 'Quay' }, properties, events: triggers, actions });
  // Needs its own check, as toMatchObject passes over fields that it isn't told about.
  expect(copy).not.toHaveProperty('_groupId');
});

test('triggers copied beside their sources keep the properties and what was not copied', () => {
  const game = sampleGame();
  const chosen = elementsOf(['flag', 'quiz'], game);
  const copy = copyElements(chosen, 'game', namingCopies({ ...game, ...chosen }));
  // elementsOf brings no properties along, so there are no new ids for them, and references such
  // as "score" keep pointing at the originals.
  expect(copy.properties).toEqual([]);
  expect(copy.triggers.map(({ genericProperties }) => genericProperties)).toEqual([
    { eventQuizMode: true, eventQuizModeProperties: ['score'] },
    { eventPlacement: 'user', blankEventUponPlacement: 'planted' },
  ]);
  expect(copy.actions.map(({ gameTypeEventId, nextActions }) => [gameTypeEventId, nextActions.default])).toEqual([
    ['new-quiz', 'new-ask'],
    ['new-quiz', 'new-steal'],
    ['new-quiz', null],
  ]);
  // The trigger "wrong" wasn't among the chosen ones, so the copied action still targets the
  // original.
  expect(copy.actions[2]).toMatchObject({ targetEventId: 'wrong', genericProperties: { visibleProperty: 'coins' } });
});
