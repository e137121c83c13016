/*
 * Compares the cost of firing a trigger through the server with that of a plain SELECT and UPDATE
 * of a team's row, and returns the quotient as text. The exported function runs the comparison on
 * an embedded database in a temporary folder, then again on PostgreSQL where its program was
 * found. For each driver a test server starts, one group gets 100 teams, and two closures go to
 * the function that relates their costs. The closures share the list of teams but keep separate
 * counters, so neither shifts the other's place in it.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import '#model/all.server.ts';
import { gameOfTeam } from '#model/places/copy-model.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { Groups, Teams } from '#model/registry.ts';
import { people } from '#model/testing/people.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import type { Driver } from '#platform/server/store/driver.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { layoutOf } from '#platform/server/store/schema.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { postgresProgram, startPostgres } from '../tests/support/postgres.ts';
import { busyGame, placeCount } from './busy-game.ts';
import { ratio } from './ratio.ts';

/** A trigger with a property change, a message and a question, ÷ a bare read and write of the team's document. */
async function measure(driver: Driver): Promise<string> {
  const server = await testServer({ driver });
  await makeWorld(server);
  const group = busyGame();
  const teams = Array.from({ length: 100 }, (_, i) => `player${i}`);
  // The group gets its game before its teams come, and the teams take their copy from the same
  // object, so both agree on the places.
  await server.transaction(async () => {
    await Groups.update('groupA', draft => void Object.assign(draft, { game: group.game }));
    for (const _id of teams) {
      const created = Date.now();
      const team = { groupId: 'groupA', teamName: _id, teamLanguage: 'en', created, lastUpdated: created };
      await Teams.insert({ _id, ...team, ...gameOfTeam(group) });
    }
  });

  const { table } = layoutOf(Teams);
  // Goes round the teams: runs 0 and 100 both give player0, run 101 gives player1.
  const teamAt = (run: number) => teams[run % teams.length] ?? '';
  let fired = 0;
  let written = 0;
  const cost = await ratio(
    () => {
      // Calls 0 to 99 fire place0, once for each team; call 100 begins place1 at player0. So no
      // team fires a place twice, and there is room for placeCount × 100 calls.
      const place = Math.floor(fired / teams.length);
      // A trigger that a team has fired already costs next to nothing.
      if (place === placeCount) throw new Error('All triggers are used up.');
      return callAs(server, people.player, handleEventTriggered, 'groupA', teamAt(fired++), `place${place}`);
    },
    async () => {
      const team = teamAt(written++);
      // The table's name stands in the text because SQL takes parameters for values only.
      const [row] = await server.driver.query(`SELECT doc, h_events FROM ${table} WHERE _id = $1`, [team]);
      const values = [team, row?.doc, row?.h_events];
      // The values go back as they were read: the row is written in full, yet its content stays
      // the same for later runs.
      await server.driver.query(`UPDATE ${table} SET doc = $2, h_events = $3 WHERE _id = $1`, values);
    },
  );
  await server.close();
  return cost.toFixed(2);
}

export default async function triggerCost(): Promise<string[]> {
  const folder = mkdtempSync(join(tmpdir(), 'bench-'));
  const lines = [`trigger-cost: ${await measure(await openEmbedded({ folder }))}`];
  rmSync(folder, { recursive: true });
  if (!postgresProgram) return lines;
  const postgres = await startPostgres({ durable: true });
  lines.push(`trigger-cost-postgresql: ${await measure(await openPostgres(await postgres.createDatabase()))}`);
  await postgres.stop();
  return lines;
}
