// One client that does its worst, in a process of its own, until the benchmark that started it leaves.
import { Agent, get } from 'node:http';
import { published } from '#model/published.ts';
import '#model/registry.ts';
import { WebSocket } from 'ws';
import { createMessage } from '#model/play/message-operations.ts';
import { handleEventTriggered } from '#model/play/trigger-entry.ts';
import type { Client } from '#platform/client/client.ts';
import { createNodeClient } from '#platform/client/client-node.ts';
import { memoryStorage } from '#platform/client/storage.ts';
import { livePath, protocolVersion } from '#platform/shared/protocol.ts';

export interface Attack {
  url: string;
  /** The stored logins of a customer and of its players. */
  admin: string;
  player: string;
  /** The stored logins of further groups, whose ids are also those of their teams. */
  others: string[];
  /** A pattern for the names of the attacks to make: all, unless it is given. */
  only?: string;
}

const group = 'groupB';
const team = { teamId: 'teamB', groupId: group };
const kilobytes = (count: number) => 'x'.repeat(count * 1000);
const zeros = (count: number) => Array<number>(count).fill(0);

/** A connection from another place than the phones, and from another of the many networks of an IPv6 customer there. */
class DistantWebSocket extends WebSocket {
  constructor(address: string) {
    const network = Math.floor(Math.random() * 0x10000).toString(16);
    super(address, { headers: { 'x-forwarded-for': `2001:db8:9:${network}::1` } });
  }
}

type Call = (client: Client, number: number) => Promise<unknown>;
const call =
  (name: string, ...args: unknown[]): Call =>
  client =>
    client.call({ operationName: name, schemas: [], options: {} } as never, ...(args as never[]));

/** The calls that a signed-in client makes again and again, on one line and on ever new ones. */
const calls: Record<string, [who: 'admin' | 'player', Call]> = {
  'long import': ['admin', call('importGameType', `{"gameType":{},"gameTypeProperties":[${zeros(450_000)}]}`)],
  'long lists': ['admin', call('pushGameElements', zeros(450_000), zeros(2), 'a', null, false)],
  'many faults': [
    'admin',
    call('addGameTypeEventAction', { actionType: 'stopgame', genericProperties: { pages: zeros(4900) } }),
  ],
  'copied triggers': ['admin', call('duplicateEventsListForGameType', 'typeB', null)],
  'loose answers': [
    'player',
    client =>
      client.call(handleEventTriggered, group, team.teamId, 'riddle', { answer: 'the old miller '.repeat(660) }),
  ],
  'branching triggers': ['player', client => client.call(handleEventTriggered, group, team.teamId, 'branch0')],
  'endless timers': ['player', client => client.call(handleEventTriggered, group, team.teamId, 'clock')],
  'long messages': [
    'player',
    client => client.call(createMessage, { message: kilobytes(9) }, team, 'host', 'TeamToHost'),
  ],
  places: [
    'player',
    client =>
      Promise.all(
        Array.from({ length: 500 }, () =>
          call('trackUser', { coords: { latitude: 52, longitude: 5 } }, team.teamId)(client, 0),
        ),
      ),
  ],
};

/** The messages that strangers send, line after line. */
const messages: Record<string, string> = {
  'packed zeros': `[${zeros(490_000)}]`,
  'long greetings': `[{"kind":"hello","version":${protocolVersion},"token":"${kilobytes(190)}"}]`,
};

const refused = () => {};

/** Asks for the page on hundreds of lines without end. */
function askForPages({ url }: Attack): void {
  const agent = new Agent({ keepAlive: true });
  const headers = { 'x-forwarded-for': '2001:db8:9::1' };
  const ask = () => {
    const asked = get(new URL('/login', url), { agent, headers }, answer => answer.resume().on('close', ask));
    asked.on('error', () => setTimeout(ask, 10));
  };
  for (let line = 0; line < 400; line++) ask();
}

/** Starts timers that start each other in hundreds of groups: each of them takes little. */
async function startTimers({ url, others }: Attack): Promise<void> {
  for (const login of others) {
    const storage = memoryStorage();
    storage.setItem('login', login);
    const client = createNodeClient({ url, storage, WebSocket: DistantWebSocket });
    const { userId = '' } = JSON.parse(login);
    await client.call(handleEventTriggered, userId, userId, 'clock').catch(refused);
    client.close();
  }
}

/** Subscribes hundreds of times to the coming groups, whose days change again and again. */
async function watchPages({ url, admin }: Attack): Promise<void> {
  const storage = memoryStorage();
  storage.setItem('login', admin);
  const [reader, writer] = [0, 1].map(() => createNodeClient({ url, storage, WebSocket: DistantWebSocket })) as [
    Client,
    Client,
  ];
  for (let itemsPerPage = 1; itemsPerPage <= 450; itemsPerPage++) {
    reader.subscribe(
      published.GroupStats({ period: 'planning', paging: { itemsPerPage, page: 0, billingTag: 'all' } }),
    );
  }
  const group = { gameId: 'locationB', groupId: 'hostile1', groupName: 'hostile1', groupLanguages: ['en'] };
  for (let i = 0; ; i++) {
    const groupGameDate = `0${1 + (i % 9)}-05-2999`;
    await call('updateGroup', { ...group, groupTeamCount: 5, groupGameDate })(writer, i).catch(refused);
  }
}

function start(attack: Attack): void {
  const { url, admin, player, only = '' } = attack;
  const logins = { admin, player };
  for (const [name, [who, make]] of Object.entries(calls)) {
    if (!new RegExp(only).test(name)) continue;
    const storage = memoryStorage();
    storage.setItem('login', logins[who]);
    const open = () => createNodeClient({ url, storage, WebSocket: DistantWebSocket });
    const onOneLine = async () => {
      const client = open();
      for (let i = 0; ; i++) await make(client, i).catch(refused);
    };
    const onNewLines = async () => {
      for (let i = 0; ; i++) {
        const client = open();
        await make(client, i).catch(refused);
        client.close();
      }
    };
    void onOneLine();
    void onNewLines();
  }
  if (new RegExp(only).test('timers of many groups')) void startTimers(attack);
  if (new RegExp(only).test('plain requests')) askForPages(attack);
  if (new RegExp(only).test('watched pages')) void watchPages(attack);
  for (const [name, message] of Object.entries(messages)) {
    if (!new RegExp(only).test(name)) continue;
    for (let line = 0; line < 10; line++) send(url, message);
  }
}

/** Sends a message on one line after the other, as fast as they are taken. */
function send(url: string, message: string): void {
  const socket = new DistantWebSocket(url.replace('http', 'ws') + livePath);
  socket.on('open', () => socket.send(message));
  socket.on('error', refused);
  socket.on('close', () => setTimeout(() => send(url, message), 10));
}

process.on('message', (attack: Attack) => start(attack));
process.on('disconnect', () => process.exit());
