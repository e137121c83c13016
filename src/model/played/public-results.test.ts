import { afterAll, beforeAll, expect, test } from 'vitest';
import '../all.server.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import type { GameTypeSettings } from '../content/game-types.ts';
import { newMessage } from '../play/message-operations.ts';
import { Groups, Messages, Teams, Uploads } from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { getDataFromToken } from './public-results.ts';
import { resultsToken } from './results-tokens.server.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  await makeWorld(server);
  await server.transaction(async () => {
    await Groups.update('groupA', ({ game }) => {
      for (const property of game.properties) property.propertyShowHighscore = true;
    });
    for (const teamId of ['teamA', 'teamA2']) {
      await Teams.update(teamId, ({ properties: [score] }) => {
        if (score) score.value = teamId.length;
      });
      const fileInfo = { url: `/files/${teamId}`, path: 'secret' };
      const sent = { groupId: 'groupA', teamId, created: 1, lastUpdated: 1 };
      await Uploads.insert({ _id: teamId, fileInfo, ...sent });
      // Photos of a game leader, from this version and an earlier one.
      await Uploads.insert({ fileInfo: { url: '/files/map' }, byLeader: true, ...sent });
      const image = { url: '/files/hint' };
      await Uploads.insert({ fileInfo: image, ...sent });
      await Messages.insert(newMessage({}, { message: '🖼', image }, 'host', { teamId, groupId: 'groupA' }));
    }
  });
});
afterAll(() => server.close());

const play = (settings: GameTypeSettings) =>
  server.transaction(() =>
    Groups.update('groupA', ({ game }) => {
      game.genericProperties = settings;
    }),
  );
const ask = (teamId?: string) => callAs(server, null, getDataFromToken, 'publicgroupA', teamId);

test.each<[scores: string | undefined, photos: string | undefined, teamId: string | undefined, shown: string]>([
  [undefined, 'all', undefined, 'teamA2 teamA | teamA teamA2'],
  ['own', 'own', 'teamA', 'teamA | teamA'],
  ['own', 'own', undefined, ' | teamA teamA2'],
  ['none', 'none', 'teamA', ' | '],
])('with scores %s and photos %s, the link of %s shows "%s"', async (scores, photos, teamId, shown) => {
  await play({ gameTypeSendScores: scores, gameTypeSendPhotos: photos });
  const { ranking, uploads } = await ask(teamId);
  const teams = [ranking, uploads].map(list => list.map(one => one.teamId).join(' '));
  expect(teams.join(' | ')).toBe(shown);
});

test('where teams see their own alone, the link that a team is mailed opens no other team’s', async () => {
  const mailed = async (settings: GameTypeSettings) => {
    await play(settings);
    const group = await server.run(() => Groups.findOne('groupA'));
    return server.run(() => group && resultsToken(group, 'teamA'));
  };
  expect(await mailed({ gameTypeSendPhotos: 'none' })).toBe('publicgroupA');
  const token = await mailed({ gameTypeSendScores: 'own', gameTypeSendPhotos: 'own' });
  const own = await callAs(server, null, getDataFromToken, token, 'teamA');
  expect([own.teams, own.ranking, own.uploads].map(list => list.length)).toEqual([1, 1, 1]);
  expect(JSON.stringify(own)).not.toContain('teamA2');
  for (const teamId of ['teamA2', 'teamB', undefined]) {
    await expect(callAs(server, null, getDataFromToken, token, teamId)).rejects.toMatchObject({ code: 404 });
  }
});

test('the public link shows nothing with which one could play, nor what the game keeps to itself', async () => {
  await play({ gameTypeSendScoresSubject: { en: 'Secret' } });
  const results = JSON.stringify(await ask());
  expect(results).toContain('Town A');
  expect(results).not.toMatch(/1234|CODE|HOST|logTok|example|water|sortKey|secret/i);
});
