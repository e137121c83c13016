import { fork } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import '#model/hooks.server.ts';
import { gameOfTeam } from '#model/places/copy-model.ts';
import type { Group } from '#model/places/groups.ts';
import { type Chain, TestGame } from '#model/play/engine/test-game.ts';
import { Groups, Teams } from '#model/registry.ts';
import { startLogin } from '#platform/server/accounts/logins.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { write } from '#platform/shared/wire.ts';
import { startServer } from '../tests/support/server.ts';
import type { Attack } from './attacks.ts';
import { prepareDay, startPhones, tell } from './busy-day.ts';

const seconds = 60;
const perSecond = 20;

/** Triggers that fire each other in branches, timers without end, and a question whose answer is as long as may be. */
const hostileGame = () => {
  const settings = { eventMultiUse: true };
  const names = Array.from({ length: 12 }, (_, i) => `branch${i}`);
  const branch = (name: string): Chain => ({
    kind: 'blank',
    settings,
    actions: names.filter(other => other !== name).map(other => ['fireblank', {}, other]),
  });
  const answer = { en: 'the young miller '.repeat(580) };
  const riddle: Chain = {
    settings,
    actions: [['askopenquestion', { answer, looseMatching: true, retryAllowed: true, retryLimit: 'unlimited' }]],
  };
  const timer = (next: string): Chain => ({
    kind: 'timer',
    settings: { ...settings, eventTimerTimeout: 0.001, eventTimerUnits: 'seconds' },
    actions: [['starttimer', {}, next]],
  });
  const timers = Object.fromEntries(Array.from({ length: 50 }, (_, i) => [`tick${i}`, timer(`tock${i}`)]));
  const others = Object.fromEntries(Array.from({ length: 50 }, (_, i) => [`tock${i}`, timer(`tick${i}`)]));
  const clock: Chain = { settings, actions: Object.keys(timers).map(name => ['starttimer', {}, name]) };
  const branches = Object.fromEntries(names.map(name => [name, branch(name)]));
  return new TestGame({ ...branches, ...timers, ...others, riddle, clock }).group;
};

type Logins = Pick<Attack, 'admin' | 'player' | 'others'>;

const furtherGroups = 300;

/** Gives the logins of a customer that means harm, and of the players of its groups. */
async function prepareAttack(data: string): Promise<Logins> {
  const server = await testServer({ driver: await openEmbedded({ folder: join(data, 'database') }) });
  const group = hostileGame();
  const logins = await server.transaction(async (): Promise<Logins> => {
    await Groups.update('groupB', draft => void Object.assign(draft, { game: group.game }));
    await Teams.updateMany({ groupId: 'groupB' }, draft => void Object.assign(draft, gameOfTeam(group)));
    return { admin: write(await startLogin('adminB')), player: write(await startLogin('playerB')), others: [] };
  });
  for (let i = 0; i < furtherGroups; i++) {
    const login = await server.transaction(async () => {
      const groupId = `hostile${i}`;
      const example = (await Groups.findOne('groupB')) as Group;
      await Groups.insert({ ...example, _id: groupId, groupName: groupId });
      await Users.insert({ _id: groupId, username: groupId, group: 'bolt', groupId, roles: [{ role: 'group' }] });
      const created = Date.now();
      const team = { groupId, teamName: groupId, teamLanguage: 'en', created, lastUpdated: created } as const;
      await Teams.insert({ _id: groupId, ...team, ...gameOfTeam(group) });
      return write(await startLogin(groupId));
    });
    logins.others.push(login);
  }
  await server.close();
  return logins;
}

const slowest = (times: readonly number[]) => times.toSorted((a, b) => a - b)[Math.floor(times.length * 0.95)] ?? 0;

/**
 * How long 95 of 100 answers take at most while a client of another customer does its worst ÷ without it. A pattern in
 * `ATTACK` picks some of its attacks.
 */
export default async function hostileNeighbour(): Promise<string[]> {
  const data = mkdtempSync(join(tmpdir(), 'bench-'));
  const groups = await prepareDay({ data, groupCount: 4, teamsPerGroup: 20 });
  const logins = await prepareAttack(data);
  const server = await startServer({ data });
  const phones = startPhones(1);
  await tell(phones, () => ({ do: 'connect', phones: { url: server.url, groups, phonesPerTeam: 1 } }));
  const play = async (time: number) => slowest(await tell(phones, () => ({ do: 'pace', seconds: time, perSecond })));

  await play(10);
  const usual = await play(20);
  const attacker = fork(new URL('attacks.ts', import.meta.url), { execArgv: ['--import', 'tsx'] });
  attacker.send({ url: server.url, ...logins, only: process.env.ATTACK } satisfies Attack);
  await sleep(3000);
  const attacked = await play(seconds);

  attacker.disconnect();
  for (const phone of phones) phone.disconnect();
  await server.stop();
  rmSync(data, { recursive: true });
  return [`hostile-neighbour: ${(attacked / usual).toFixed(2)}`];
}
