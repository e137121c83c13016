import { fork } from 'node:child_process';
import { once } from 'node:events';
import { startLogin } from '#platform/server/accounts/logins.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { temporaryFolder, testServer } from '#platform/server/testing.ts';
import { write } from '#platform/shared/wire.ts';
import { postgresProgram, startPostgres } from '../tests/support/postgres.ts';
import { startServer } from '../tests/support/server.ts';
import { prepareDay, startPhones, tell } from './busy-day.ts';
import { addCustomers } from './many-customers.ts';
import type { Desk } from './operator.ts';

const customers = 300;
const seconds = 25;
const perSecond = 20;

const slowest = (times: readonly number[]) => times.toSorted((a, b) => a - b)[Math.floor(times.length * 0.95)] ?? 0;

/**
 * How long 95 of 100 answers to players take at most while the operator opens home, statistics and credits ÷ with the
 * office closed; and what the operator's home receives, before it is compressed.
 */
export default async function officeNeighbour(): Promise<string[]> {
  if (!postgresProgram) return [];
  const postgres = await startPostgres({ durable: true });
  const data = temporaryFolder();
  const databaseUrl = await postgres.createDatabase();
  const groups = await prepareDay({ data, databaseUrl, groupCount: 4, teamsPerGroup: 20 });
  const preparing = await testServer({ driver: await openPostgres(databaseUrl) });
  await addCustomers(preparing, customers);
  const login = write(await preparing.transaction(() => startLogin('root')));
  await preparing.close();

  const server = await startServer({ data, env: { DATABASE_URL: databaseUrl } });
  const phones = startPhones(1);
  await tell(phones, () => ({ do: 'connect', phones: { url: server.url, groups, phonesPerTeam: 1 } }));
  const play = async (time: number) => slowest(await tell(phones, () => ({ do: 'pace', seconds: time, perSecond })));
  await play(10);
  const before = await play(seconds);
  const operator = fork(new URL('operator.ts', import.meta.url), { execArgv: ['--import', 'tsx'] });
  operator.send({ url: server.url, login } satisfies Desk);
  const [homeSize] = (await once(operator, 'message')) as [number];
  const meanwhile = await play(seconds);
  operator.disconnect();
  // The machine may have become busier or quieter by itself.
  const after = await play(seconds);

  for (const phone of phones) phone.disconnect();
  await server.stop();
  await postgres.stop();
  return [
    `office-neighbour: ${((2 * meanwhile) / (before + after)).toFixed(2)}`,
    `operator-home-mb: ${homeSize.toFixed(2)}`,
  ];
}
