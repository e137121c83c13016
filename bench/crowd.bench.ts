import { mkdtempSync, rmSync } from 'node:fs';
import { type AddressInfo, connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { startServer } from '../tests/support/server.ts';
import { prepareDay, startPhones, tell } from './busy-day.ts';

const seconds = 40;

/** The data that a phone receives in an hour among 60 teams that walk and see each other, after its page has loaded. */
export default async function crowd(): Promise<string[]> {
  const data = mkdtempSync(join(tmpdir(), 'bench-'));
  const groups = await prepareDay({ data, groupCount: 1, teamsPerGroup: 60, othersVisible: true });
  const server = await startServer({ data });
  let received = 0;
  const line = createServer(phone => {
    const there = connect(Number(new URL(server.url).port), 'localhost');
    there.on('data', part => {
      received += part.length;
    });
    phone.on('error', () => there.destroy());
    there.on('error', () => phone.destroy());
    phone.pipe(there).pipe(phone);
  });
  await new Promise<void>(resolve => line.listen(0, 'localhost', resolve));
  const countedUrl = `http://localhost:${(line.address() as AddressInfo).port}`;

  const crowdOfPhones = startPhones(1);
  const onePhone = startPhones(1);
  await tell(crowdOfPhones, () => ({ do: 'connect', phones: { url: server.url, groups, phonesPerTeam: 1 } }));
  const [group] = groups.map(({ teams, ...others }) => ({ ...others, teams: teams.slice(0, 1) }));
  if (!group) throw new Error('There is no group.');
  const counted = { url: countedUrl, groups: [group], phonesPerTeam: 1, compressed: true };
  await tell(onePhone, () => ({ do: 'connect', phones: counted }));
  await tell(crowdOfPhones, () => ({ do: 'stroll' }));
  await sleep(5000);
  received = 0;
  await sleep(seconds * 1000);
  const perHour = (received / 1e6) * (3600 / seconds);

  for (const phones of [...crowdOfPhones, ...onePhone]) phones.disconnect();
  line.close();
  await server.stop();
  rmSync(data, { recursive: true });
  return [`crowd-mb-per-hour: ${perHour.toFixed(1)}`];
}
