// Some of the phones of a busy day, in a process of their own, at the command of the benchmark that started it.
import { WebSocket } from 'ws';
import '#model/registry.ts';
import { trackUser } from '#model/play/map-operations.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import type { Client } from '#platform/client/client.ts';
import { createNodeClient } from '#platform/client/client-node.ts';
import { memoryStorage } from '#platform/client/storage.ts';
import { playSubscriptions } from '#player/play/subscriptions.ts';
import { placeCount } from './busy-game.ts';

export interface PhonesToConnect {
  url: string;
  /** The stored login of each group, and its teams. */
  groups: { _id: string; login: string; teams: string[] }[];
  phonesPerTeam: number;
  /** Long messages come compressed, as browsers have them. */
  compressed?: boolean;
}

export type Command =
  | { do: 'connect'; phones: PhonesToConnect }
  /** Enters triggers as fast as the server takes them, so many at a time, until each team has entered this many. */
  | { do: 'press'; upTo: number; atOnce: number }
  /** Enters so many triggers a second, however long each takes. */
  | { do: 'pace'; seconds: number; perSecond: number }
  /** Plays as on an afternoon outdoors: each team tells its place once a second and enters a trigger now and then. */
  | { do: 'stroll' };

interface Player {
  phone: Client;
  groupId: string;
  teamId: string;
  /** How many triggers the team has entered. */
  entered: number;
}

let players: Player[] = [];
let next = 0;

async function connect({ url, groups, phonesPerTeam, compressed }: PhonesToConnect): Promise<void> {
  const waiting: (() => boolean)[] = [];
  for (const { _id: groupId, login, teams } of groups) {
    for (const teamId of teams) {
      const phones = Array.from({ length: phonesPerTeam }, () => {
        const storage = memoryStorage();
        storage.setItem('login', login);
        const phone = createNodeClient({ url, storage, ...(compressed && { WebSocket }) });
        const list = phone.subscriptionList();
        list.set(playSubscriptions({ groupId, teamId }));
        phone.stream('Alerts').on(teamId, () => {});
        waiting.push(() => list.ready);
        return phone;
      });
      const [phone] = phones;
      if (phone) players.push({ phone, groupId, teamId, entered: 0 });
    }
  }
  // Teams of one group come in turn, as they do outdoors.
  players = players.toSorted((a, b) => a.teamId.localeCompare(b.teamId));
  while (!waiting.every(isReady => isReady())) await new Promise(resolve => setTimeout(resolve, 50));
}

/** The next team enters its next trigger. Gives the time that this took. */
async function enter(): Promise<number> {
  const player = players[next++ % players.length];
  if (!player || player.entered === placeCount) throw new Error('All triggers are used up.');
  const place = `place${player.entered++}`;
  const start = performance.now();
  const answer = await player.phone.call(handleEventTriggered, player.groupId, player.teamId, place);
  if (!answer?.result.openDirect) throw new Error('No question was opened.');
  return performance.now() - start;
}

async function press(upTo: number, atOnce: number): Promise<number[]> {
  const times: number[] = [];
  const worker = async () => {
    while (next < upTo * players.length) times.push(await enter());
  };
  await Promise.all(Array.from({ length: atOnce }, worker));
  return times;
}

async function pace(seconds: number, perSecond: number): Promise<number[]> {
  const calls: Promise<number>[] = [];
  const start = performance.now();
  for (let now = 0; now < seconds; now = (performance.now() - start) / 1000) {
    while (calls.length < now * perSecond) calls.push(enter());
    await new Promise(resolve => setTimeout(resolve, 1));
  }
  return Promise.all(calls);
}

const secondsBetweenTriggers = 30;

function stroll(): void {
  let way = 0;
  setInterval(() => {
    way += 0.00001;
    for (const [i, { phone, teamId }] of players.entries()) {
      const report = { coords: { latitude: 52 + way * Math.sin(i), longitude: 5 + way * Math.cos(i), accuracy: 5 } };
      phone.call(trackUser, report, teamId).catch(console.error);
    }
  }, 1000);
  setInterval(() => void enter(), (secondsBetweenTriggers * 1000) / players.length);
}

process.on('message', async (command: Command) => {
  switch (command.do) {
    case 'connect':
      await connect(command.phones);
      return process.send?.([]);
    case 'press':
      return process.send?.(await press(command.upTo, command.atOnce));
    case 'pace':
      return process.send?.(await pace(command.seconds, command.perSecond));
    case 'stroll':
      stroll();
      return process.send?.([]);
  }
});
process.on('disconnect', () => process.exit());
