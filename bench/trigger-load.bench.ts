/*
 * Finds how many triggers a second a server carries, then how long answers take at half that rate.
 * Each measurement prepares groups in a new data folder, starts a server on it and spreads the
 * groups over several phone processes, which connect before any load begins. The first result sets
 * the pace of the second, so their order matters. It runs with the embedded database, and again
 * with PostgreSQL where that is found.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { postgresProgram, startPostgres } from '../tests/support/postgres.ts';
import { startServer } from '../tests/support/server.ts';
import { prepareDay, pressed, startPhones, tell } from './busy-day.ts';

/**
 * These make 50 × 20 × 2 = 2,000 phones, 10 groups or 400 phones to a process.
 */
const groupCount = 50;
const teamsPerGroup = 20;
const phonesPerTeam = 2;
const processes = 5;

async function measure(suffix: string, databaseUrl?: string): Promise<string[]> {
  const data = mkdtempSync(join(tmpdir(), 'bench-'));
  const groups = await prepareDay({ data, databaseUrl, groupCount, teamsPerGroup });
  const server = await startServer({ data, env: databaseUrl ? { DATABASE_URL: databaseUrl } : {} });
  const phones = startPhones(processes);
  // Deals the groups out by remainder: process 0 gets groups 0, 5, 10 and so on, and no group is
  // shared.
  const share = (i: number) => groups.filter((_, place) => place % processes === i);
  await tell(phones, i => ({ do: 'connect', phones: { url: server.url, groups: share(i), phonesPerTeam } }));

  const perSecond = await pressed(phones, { from: 3, upTo: 10, atOnce: 10 });
  // Each process keeps its part of the half: at 400 a second in all, 40 each.
  const half = await tell(phones, () => ({ do: 'pace', seconds: 8, perSecond: perSecond / 2 / processes }));
  // Of 1,000 sorted times this takes the one at index 950; without any answer it gives 0.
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
