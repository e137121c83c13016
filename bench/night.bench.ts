import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import '#model/all.server.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { jobKinds } from '#platform/server/job-kinds.ts';
import { reclaimMuch, reclaimSpace } from '#platform/server/reclaim-space.ts';
import { everyNight } from '#platform/server/rhythms.ts';
import type { Server } from '#platform/server/server.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { callAs, temporaryFolder, testServer } from '#platform/server/testing.ts';
import { type BusyGroups, prepareDay, startPhones, tell } from './busy-day.ts';
import { placeCount } from './busy-game.ts';

const groupCount = 360;
const teamsPerGroup = 5;
/** Groups that play before the server looks once for space to reclaim: a real server looks far more often. */
const groupsBetweenLooks = 10;

/**
 * Plays the day: one group plays its whole game, and its records are copied for all others. Each change of a team
 * leaves its old record behind.
 */
async function playDay(server: Server, played: BusyGroups[number]): Promise<void> {
  const { _id: groupId, teams } = played;
  const ask = (sql: string) => server.driver.query(sql);
  const tables = ['LiveLogItems', 'Messages', 'calls', 'Teams'].map(table => ({
    table,
    id: table === 'calls' ? 'id' : '_id',
    example: `"played ${table}"`,
  }));
  await ask('DELETE FROM calls');
  for (let place = 0; place < placeCount; place++) {
    for (const team of teams) await callAs(server, groupId, handleEventTriggered, groupId, team, `place${place}`);
  }
  for (const { table, example } of tables) {
    await ask(`CREATE TEMP TABLE ${example} AS SELECT * FROM "${table}"
      ${table === 'Teams' ? `WHERE _id IN ('${teams.join("','")}')` : ''}`);
  }
  await ask(`UPDATE "played calls" SET at = now() - interval '2 days'`);
  for (let group = 1; group < groupCount; group++) {
    for (const { table, id, example } of tables) {
      await ask(`UPDATE ${example} SET ${id} = substr(${id}, 1, 20) || ' of ${group}'`);
      await ask(`INSERT INTO "${table}" SELECT * FROM ${example}`);
    }
    await ask(`DO $$ BEGIN FOR i IN 1..${placeCount} LOOP
      UPDATE "Teams" SET doc = (doc::text || ' ')::json WHERE _id IN (SELECT _id FROM "played Teams"); END LOOP; END $$`);
    if (group % groupsBetweenLooks) continue;
    await ask('SELECT pg_stat_force_next_flush()');
    await reclaimMuch(server);
  }
  await server.driver.script('CHECKPOINT');
}

/** The longest answer on the embedded database during the nightly clean-up after a day of 360 groups, while one plays. */
export default async function night(): Promise<string[]> {
  const data = temporaryFolder();
  const [played, playing] = await prepareDay({ data, groupCount: 2, teamsPerGroup });
  if (!played || !playing) throw new Error('There are no groups.');
  const server = await testServer({ driver: await openEmbedded({ folder: join(data, 'database') }), data });
  await server.run(reclaimSpace);
  await playDay(server, played);

  const phones = startPhones(1);
  await tell(phones, () => ({ do: 'connect', phones: { url: server.url, groups: [playing], phonesPerTeam: 2 } }));
  await tell(phones, () => ({ do: 'press', upTo: 5, atOnce: 1 }));
  const ofTheNight = [...jobKinds].flatMap(([name, { rhythm }]) => (rhythm === everyNight ? [name] : []));
  const times = tell(phones, () => ({ do: 'pace', seconds: 25, perSecond: 10 }));
  await sleep(1000);
  await server.driver.query('UPDATE jobs SET due = $1 WHERE name = ANY($2)', [Date.now(), ofTheNight]);
  const longest = Math.max(...(await times));
  const late = await server.driver.query('SELECT name FROM jobs WHERE due < $1 AND name = ANY($2)', [
    Date.now(),
    ofTheNight,
  ]);
  if (late.length) throw new Error('The night’s work was not over.');

  for (const phone of phones) phone.disconnect();
  await server.close();
  return [`night-ms: ${Math.round(longest)}`];
}
