import { setTimeout as sleep } from 'node:timers/promises';
import '#model/all.server.ts';
import { setTeamLanguage } from '#model/play/team-operations.ts';
import { pushGameElements } from '#model/push/push-operations.ts';
import { fieldNames } from '#model/push/pushable-fields.ts';
import { pushedKinds } from '#model/push/worker-jobs.ts';
import { GameTypeProperties, Teams } from '#model/registry.ts';
import { people } from '#model/testing/people.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { callAs, temporaryFolder, testServer } from '#platform/server/testing.ts';
import { playForLong } from './old-group.ts';

const pushes = 3;

/**
 * How long others' calls take while a new score is passed on to a running group that has 36,000 teams, on the embedded
 * database: the longest of all, in the middle one of some pushes.
 */
export default async function oldGroup(): Promise<string[]> {
  const server = await testServer({ driver: await openEmbedded({ folder: temporaryFolder() }) });
  await makeWorld(server);
  await playForLong(server, 'groupA', 36_000);
  const score = await server.run(() => GameTypeProperties.findOne('scoreA'));
  if (!score) throw new Error('The game has no score.');
  const call = () => callAs(server, people.strangePlayer, setTeamLanguage, 'teamB', 'en');
  for (let i = 0; i < 1000; i++) await call();
  const attributes = pushedKinds.map(type => ({ type, attributes: fieldNames(type, true) }));
  const isPushing = async () =>
    (await server.driver.query(`SELECT name FROM jobs WHERE kind LIKE '%push%' OR kind LIKE 'teams follow%'`)).length >
    0;
  const longest: number[] = [];
  for (let i = 0; i < pushes; i++) {
    const _id = `score${i}`;
    await server.run(() => GameTypeProperties.insert({ ...score, _id }));
    await callAs(server, people.admin, pushGameElements, attributes, ['locationA'], 'typeA', null, true);
    let most = 0;
    while (await isPushing()) {
      const start = performance.now();
      await call();
      most = Math.max(most, performance.now() - start);
      await sleep(5);
    }
    longest.push(most);
    const teams = await server.run(() => Teams.find({ groupId: 'groupA' }, { fields: ['properties'] }));
    if (!teams.every(({ properties }) => properties.some(property => property._id === _id))) {
      throw new Error('Some teams lack the new score.');
    }
  }
  await server.close();
  return [`old-group-ms: ${longest.toSorted((a, b) => a - b)[pushes >> 1]?.toFixed(0)}`];
}
