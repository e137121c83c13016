import { expect, test } from 'vitest';
import { gameType, property, sampleGame, trigger } from '../content/sample-game.ts';
import { gameOfGroup, gameOfTeam, gameOfType, hasRandomLocations } from './copy-model.ts';
import type { Location } from './locations.ts';

const shared = { _groupId: ['acme', 'TrovelRoot'] };
const location = (): Location => {
  const { triggers, actions } = sampleGame();
  const properties = [
    property('score', { ...shared, genericProperties: { propertyDefault: 10 } }),
    property('open', { propertyType: 'boolean', propertyAppliesTo: 'game' }),
  ];
  return {
    ...gameOfType(gameType(shared), { properties, triggers, actions }),
    ...shared,
    _id: 'quay',
    gameName: { en: 'Quay', nl: 'Kade' },
    user: 'author',
    created: 1,
    lastUpdated: 1,
  };
};

test('a game goes down from type to Location, group and team: ids stay, partitions do not, values start', () => {
  const game = gameOfGroup(location());
  expect(game).toMatchObject({ _id: 'quay', gameTypeId: 'game', gameTypeVersion: 7, gameLanguages: ['en', 'nl'] });
  expect(game.properties.map(({ _id, value }) => [_id, value])).toEqual([
    ['score', 10],
    ['open', false],
  ]);
  expect(JSON.stringify(game)).not.toContain('acme');

  const team = gameOfTeam({ game });
  expect(team.properties.map(({ _id, value }) => [_id, value])).toEqual([['score', 10]]);
  expect(team.events).toEqual(sampleGame().triggers);
});

test('a group has texts of its own only when one says something else', () => {
  const name = (gameName: Location['gameName']) => gameOfGroup(location(), { gameName }).gameName;
  expect(name({ en: 'Quay' })).toEqual({ en: 'Quay', nl: 'Kade' });
  expect(name({ en: 'Pier' })).toEqual({ en: 'Pier' });
  expect(name({ en: 'Quay', de: 'Kai' })).toEqual({ en: 'Quay', de: 'Kai' });
});

test('triggers placed at random are noticed', () => {
  expect(hasRandomLocations(location())).toBe(false);
  expect(hasRandomLocations({ events: [trigger('t', 'latlng', { eventPlacement: 'random_login' })] })).toBe(true);
});
