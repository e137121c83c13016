import { Teams } from '#model/registry.ts';
import type { Server } from '#platform/server/server.ts';
import { layoutOf } from '#platform/server/store/schema.ts';

const day = 24 * 60 * 60 * 1000;
const teamsPerDay = 100;
const [name, time] = ['x0y', 1_234_567_890_123];

/** Makes a group one that visitors have entered by themselves each day, for so many teams, the latest of them just now. */
export async function playForLong(server: Server, groupId: string, teamCount: number): Promise<void> {
  await server.transaction(async () => {
    const like = await Teams.findOne({ groupId });
    if (!like) throw new Error('The group has no team to start from.');
    await Teams.insert({ ...like, _id: name, teamName: name, created: time, lastUpdated: time });
  });
  const { table } = layoutOf(Teams);
  await server.driver.query(
    `INSERT INTO ${table} (_id, doc, h_events, "k_groupId", "k_lastUpdated", "k_comparedName")
    SELECT _id || i, replace(replace(doc::text, '${name}', '${name}' || i), '${time}', played::text)::json, h_events, "k_groupId",
      '3' || number_key(played), "k_comparedName" || i
    FROM ${table}, generate_series(1, ${teamCount - 1}) AS i,
      LATERAL (SELECT ${Date.now()}::bigint - i::bigint * ${day / teamsPerDay} AS played) AS time WHERE _id = '${name}'`,
  );
}
