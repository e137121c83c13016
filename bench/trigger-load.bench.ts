import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import '#model/hooks.server.ts';
import { gameOfTeam } from '#model/places/copy-model.ts';
import { Groups, Teams } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import { startLogin } from '#platform/server/accounts/logins.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { write } from '#platform/shared/wire.ts';
import { postgresProgram, startPostgres } from '../tests/support/postgres.ts';
import { startServer } from '../tests/support/server.ts';
import { busyGame } from './busy-game.ts';
import type { Command, PhonesToConnect } from './phones.ts';

const groupCount = 50;
const teamsPerGroup = 20;
const phonesPerTeam = 2;
const processes = 5;

type BusyGroups = PhonesToConnect['groups'];

/** Fifty groups with the same busy game. */
async function prepare(data: string, databaseUrl?: string): Promise<BusyGroups> {
  const driver = databaseUrl ? await openPostgres(databaseUrl) : await openEmbedded({ folder: join(data, 'database') });
  const server = await testServer({ driver });
  await makeWorld(server);
  const { game } = busyGame();
  const groups: BusyGroups = [];
  for (let i = 0; i < groupCount; i++) {
    await server.transaction(async () => {
      const example = await Groups.findOne('groupA');
      if (!example) throw new Error('The example has gone.');
      const groupId = `busy${i}`;
      const group = { ...example, _id: groupId, groupName: groupId, game };
      await Groups.insert(group);
      await Users.insert({ _id: groupId, username: groupId, group: 'acme', groupId, roles: [{ role: 'group' }] });
      const teams = Array.from({ length: teamsPerGroup }, (_, number) => `team${number}of${i}`);
      const created = Date.now();
      for (const _id of teams) {
        const team = { groupId, teamName: _id, teamLanguage: 'en', created, lastUpdated: created };
        await Teams.insert({ _id, ...team, ...gameOfTeam(group) });
      }
      groups.push({ _id: groupId, login: write(await startLogin(groupId)), teams });
    });
  }
  await server.close();
  return groups;
}

/** Gives the times of all answers, in milliseconds. */
async function tell(phones: readonly ChildProcess[], command: (i: number) => Command): Promise<number[]> {
  const answers = phones.map(async (phone, i) => {
    phone.send(command(i));
    const [times] = (await once(phone, 'message')) as [number[]];
    return times;
  });
  return (await Promise.all(answers)).flat();
}

async function measure(suffix: string, databaseUrl?: string): Promise<string[]> {
  const data = mkdtempSync(join(tmpdir(), 'bench-'));
  const groups = await prepare(data, databaseUrl);
  const server = await startServer({ data, env: databaseUrl ? { DATABASE_URL: databaseUrl } : {} });
  const phones = Array.from({ length: processes }, () =>
    fork(new URL('phones.ts', import.meta.url), { execArgv: ['--import', 'tsx'] }),
  );
  const share = (i: number) => groups.filter((_, place) => place % processes === i);
  await tell(phones, i => ({ do: 'connect', phones: { url: server.url, groups: share(i), phonesPerTeam } }));

  await tell(phones, () => ({ do: 'press', seconds: 3, atOnce: 10 }));
  const seconds = 8;
  const perSecond = (await tell(phones, () => ({ do: 'press', seconds, atOnce: 10 }))).length / seconds;
  const half = await tell(phones, () => ({ do: 'pace', seconds, perSecond: perSecond / 2 / processes }));
  const slow = half.toSorted((a, b) => a - b)[Math.floor(half.length * 0.95)] ?? 0;

  for (const phone of phones) phone.disconnect();
  await server.stop();
  rmSync(data, { recursive: true });
  return [
    `triggers-per-second${suffix}: ${Math.round(perSecond)}`,
    `answer-ms-at-half-load${suffix}: ${Math.round(slow)}`,
  ];
}

/** How many triggers a second one server carries with 2,000 phones in the game, and how long 95 of 100 answers take at most. */
export default async function triggerLoad(): Promise<string[]> {
  const lines = await measure('');
  if (!postgresProgram) return lines;
  const postgres = await startPostgres({ durable: true });
  lines.push(...(await measure('-postgresql', await postgres.createDatabase())));
  await postgres.stop();
  return lines;
}
