/*
 * Floods one server with malformed messages and broken-off frames while an ordinary client goes on
 * making calls. Each round opens a hundred connections and makes one honest call, and the next
 * round waits for all of them. Since the honest calls are the only ones that may have an effect,
 * the counter and the stored rises tell at the end whether anything else got through.
 */
import { connect } from 'node:net';
import { expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { createNodeClient } from '#platform/client/client-node.ts';
import { publication } from '#platform/server/publications.ts';
import { testServer } from '#platform/server/testing.ts';
import { livePath } from '#platform/shared/protocol.ts';
import { Counters, counter, Rises, rise } from './support/counting.ts';

publication(counter, {}, () => [Counters.query({}, { fields: 'all' })]);

const hello = '{"kind":"hello","version":1}';
/**
 * Puts a valid greeting before the call, so that the server gets as far as the faulty part given
 * in rest.
 */
const call = (rest: string) => `[${hello},{"kind":"call","id":"x",${rest}}]`;
/**
 * There are 26 entries, and the test skips every fifth number. As 26 and 5 share no factor, each
 * entry gets its turn: four times in every 130 numbers. With a length divisible by 5, the entries
 * at 0, 5, 10 and so on would never be sent.
 */
const messages: (string | Buffer)[] = [
  '',
  'hello',
  'null',
  '{}',
  '[',
  '[null]',
  '[{"kind":"constructor"}]',
  '[{"kind":"__proto__"}]',
  `[${hello},{"kind":"call"}]`,
  call('"operation":"rise"'),
  call('"operation":"rise","args":{"length":1}'),
  call('"operation":"rise","args":[{"$date":1}]'),
  call('"operation":"rise","args":[null,null,null]'),
  call('"operation":"constructor","args":[]'),
  call('"operation":"rise","args":[["a"]]'),
  call(`"operation":"rise","args":["${'a'.repeat(100_000)}"]`),
  // This call is a kilobyte on the wire, and makes the server check each item.
  call(`"operation":"rise","args":[[${'0,'.repeat(90_000)}0]]`),
  `[${'0,'.repeat(450_000)}0]`,
  `[${hello},{"kind":"subscribe","id":"s","publication":"toString","args":[]}]`,
  `[${hello},{"kind":"subscribe","id":"s","publication":"counter","args":[1,2,3]}]`,
  `[${hello},{"kind":"login","id":"l","method":"password","args":{"user":{"$gt":""},"password":null}}]`,
  `[${hello},{"kind":"login","id":"l","method":"__proto__","args":null}]`,
  `[{"kind":"hello","version":1,"token":"none"},{"kind":"logout","id":"o"}]`,
  '[{"kind":"hello","version":1,"browser":{"toString":1,"valueOf":1}}]',
  `[${'['.repeat(5000)}${']'.repeat(5000)}]`,
  Buffer.from([0xff, 0xfe, 0x00]),
];

test('ten thousand messages that nobody should send change nothing and disturb nobody', async () => {
  const server = await testServer();
  await server.run(() => Counters.insert({ _id: 'one', count: 0 }));
  const { port } = new URL(server.url);
  const phone = createNodeClient({ url: server.url });
  phone.subscribe(counter());
  let honest = 0;

  for (let round = 0; round < 100; round++) {
    const sockets = Array.from({ length: 100 }, (_, i) => {
      const number = round * 100 + i;
      // Every fifth line breaks off in the middle of a frame that promised more.
      if (number % 5 === 0) return halfSent(Number(port), number);
      return sent(server.url, messages[number % messages.length] ?? '');
    });
    // The honest call runs amid the flood of its round. If it fails or is never answered, the test
    // fails here.
    await Promise.all([...sockets, phone.call(rise, 'honest').then(() => honest++)]);
  }

  expect(honest).toBe(100);
  // Exactly 100 means that each honest call counted once and no other call raised the counter.
  expect(phone.live(Counters).findOne('one')?.count).toBe(100);
  expect(await server.run(() => Rises.count({ by: { not: 'honest' } }))).toBe(0);
  phone.close();
  await server.close();
});

/**
 * Resolves once the message is handed over or the connection fails, because a refusal by the
 * server is a fair outcome here. The socket is cut 20 ms later without a closing handshake, and
 * nobody waits for that.
 */
async function sent(url: string, message: string | Buffer): Promise<void> {
  const socket = new WebSocket(url.replace('http', 'ws') + livePath);
  await new Promise(resolve => {
    socket.on('open', () => socket.send(message, resolve)).on('error', resolve);
  });
  socket.on('message', () => {});
  setTimeout(() => socket.terminate(), 20);
}

async function halfSent(port: number, number: number): Promise<void> {
  const socket = connect(port, '127.0.0.1');
  socket.on('error', () => {});
  // The handshake asks for 16 bytes in base64, hence the padding: 5 becomes 0000000000000005
  // before it is encoded.
  const key = Buffer.from(String(number).padStart(16, '0')).toString('base64');
  socket.write(
    `GET ${livePath} HTTP/1.1\r\nHost: x\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: ${key}\r\n\r\n`,
  );
  // The first data is the answer to the handshake. Frames may follow only after it; a close ends
  // the wait too.
  await new Promise(resolve => socket.once('data', resolve).once('close', resolve));
  // A text frame of 60 MB, a third of a hundred bytes of it.
  const head = Buffer.from([0x81, 0xff, 0, 0, 0, 0, 3, 0x93, 0x87, 0, 1, 2, 3, 4]);
  await new Promise(resolve => socket.write(Buffer.concat([head, Buffer.alloc(33, 'x')]), resolve));
  socket.destroy();
}
