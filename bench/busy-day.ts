import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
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
import { busyGame } from './busy-game.ts';
import type { Command, PhonesToConnect } from './phones.ts';

export type BusyGroups = PhonesToConnect['groups'];

interface Day {
  /** The data folder of the server that will carry the day. */
  data: string;
  databaseUrl?: string;
  groupCount: number;
  teamsPerGroup: number;
  /** The teams see each other on their maps. */
  othersVisible?: boolean;
}

/** Groups that all play the same busy game. */
export async function prepareDay({
  data,
  databaseUrl,
  groupCount,
  teamsPerGroup,
  othersVisible = false,
}: Day): Promise<BusyGroups> {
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
        await Teams.insert({ _id, ...team, ...gameOfTeam(group), othersVisible: { visible: othersVisible } });
      }
      groups.push({ _id: groupId, login: write(await startLogin(groupId)), teams });
    });
  }
  await server.close();
  return groups;
}

/** Starts processes that can be told to be many phones. */
export const startPhones = (processes: number): ChildProcess[] =>
  Array.from({ length: processes }, () =>
    fork(new URL('phones.ts', import.meta.url), { execArgv: ['--import', 'tsx'] }),
  );

/** Gives the phones a task, and the times of all answers to it, in milliseconds. */
export async function tell(phones: readonly ChildProcess[], command: (i: number) => Command): Promise<number[]> {
  const answers = phones.map(async (phone, i) => {
    phone.send(command(i));
    const [times] = (await once(phone, 'message')) as [number[]];
    return times;
  });
  return (await Promise.all(answers)).flat();
}

/**
 * The triggers a second that servers carry while each team goes on from so many to so many. The more a team has done,
 * the more there is to store of it: only the same stretch of the game compares.
 */
export async function pressed(
  phones: readonly ChildProcess[],
  { from, upTo, atOnce }: { from: number; upTo: number; atOnce: number },
): Promise<number> {
  await tell(phones, () => ({ do: 'press', upTo: from, atOnce }));
  const start = performance.now();
  const times = await tell(phones, () => ({ do: 'press', upTo, atOnce }));
  return (times.length / (performance.now() - start)) * 1000;
}
