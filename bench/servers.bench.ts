import { when } from 'mobx';
import { Teams } from '#model/play/teams.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import { published } from '#model/published.ts';
import type { Client } from '#platform/client/client.ts';
import { createNodeClient } from '#platform/client/client-node.ts';
import { memoryStorage } from '#platform/client/storage.ts';
import { temporaryFolder } from '#platform/server/testing.ts';
import { type Postgres, postgresProgram, startPostgres } from '../tests/support/postgres.ts';
import { startServer } from '../tests/support/server.ts';
import { type BusyGroups, prepareDay, pressed, startPhones, tell } from './busy-day.ts';

const groupCount = 60;
const teamsPerGroup = 10;
const phonesPerTeam = 2;
const processes = 5;
const answersToWarmUp = 100;
const answersToMeasure = 300;

async function startServers(postgres: Postgres, count: number) {
  const data = temporaryFolder();
  const databaseUrl = await postgres.createDatabase();
  const groups = await prepareDay({ data, databaseUrl, groupCount, teamsPerGroup });
  const start = () => startServer({ data, env: { DATABASE_URL: databaseUrl } });
  const servers = await Promise.all(Array.from({ length: count }, start));
  return { groups, servers, stop: () => Promise.all(servers.map(server => server.stop())) };
}

/** The triggers a second that these servers carry, each group on one of them. */
async function carried(postgres: Postgres, count: number): Promise<number> {
  const { groups, servers, stop } = await startServers(postgres, count);
  const phones = startPhones(processes);
  for (const [i, { url }] of servers.entries()) {
    const own = groups.filter((_, group) => group % count === i);
    const share = (phone: number) => own.filter((_, group) => group % processes === phone);
    await tell(phones, phone => ({ do: 'connect', phones: { url, groups: share(phone), phonesPerTeam } }));
  }
  const perSecond = await pressed(phones, { from: 12, upTo: 30, atOnce: 10 * count });
  for (const phone of phones) phone.disconnect();
  await stop();
  return perSecond;
}

/** The times from an answer to the score on another phone: of the same server, and of the other one. */
async function timeToScore(postgres: Postgres): Promise<{ near: number; far: number }> {
  const { groups, servers, stop } = await startServers(postgres, 2);
  const [
    {
      _id: groupId,
      login,
      teams: [teamId = ''],
    },
  ] = groups as [BusyGroups[0]];
  const connect = (i: number) => {
    const storage = memoryStorage();
    storage.setItem('login', login);
    const phone = createNodeClient({ url: servers[i]?.url ?? '', storage });
    phone.subscribe(published.Teams({ teamOrGroup: teamId }));
    return phone;
  };
  const pointsOn = (phone: Client) =>
    phone
      .live(Teams)
      .findOne(teamId)
      ?.properties.find(({ _id }) => _id === 'points')?.value;
  const [player, near, far] = [connect(0), connect(0), connect(1)] as const;
  const times = { near: [] as number[], far: [] as number[] };
  for (let points = 1; points <= 2 * (answersToWarmUp + answersToMeasure); points++) {
    await player.call(handleEventTriggered, groupId, teamId, 'riddle');
    const [watching, taken] = points % 2 ? [near, times.near] : [far, times.far];
    const start = performance.now();
    const answered = player.call(handleEventTriggered, groupId, teamId, 'riddle', { answer: 'a boat' });
    await when(() => pointsOn(watching) === points);
    taken.push(performance.now() - start);
    await answered;
  }
  for (const phone of [player, near, far]) phone.close();
  await stop();
  const middle = (list: readonly number[]) =>
    list.slice(answersToWarmUp).toSorted((a, b) => a - b)[answersToMeasure >> 1] ?? 0;
  return { near: middle(times.near), far: middle(times.far) };
}

/** How many times the triggers of one server two and three carry, and how much longer a score takes to the next server. */
export default async function manyServers(): Promise<string[]> {
  if (!postgresProgram) return [];
  const postgres = await startPostgres({ durable: true });
  // The servers are measured one after another and again: other work of the machine, and its warmth, meets all three.
  const triggers = [0, 0, 0] as [number, number, number];
  for (const i of [0, 1, 2, 2, 1, 0]) triggers[i] = (triggers[i] ?? 0) + (await carried(postgres, i + 1));
  const [one, two, three] = triggers;
  const { near, far } = await timeToScore(postgres);
  await postgres.stop();
  return [
    `servers-2: ${(two / one).toFixed(2)}`,
    `servers-3: ${(three / one).toFixed(2)}`,
    `far-answer: ${(far / near).toFixed(2)}`,
  ];
}
