import { once } from 'node:events';
import { createServer, type IncomingMessage, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { askOutside, askOutsideForJson, Unanswered } from './outside.ts';
import type { Server } from './server.ts';
import { testServer } from './testing.ts';

// A server here stands for one outside: its address counts as public, and it speaks without encryption.
const pretended = vi.hoisted(() => ({ publicAddress: '' }));
vi.mock('./addresses.ts', async original => {
  const { isPublicAddress } = await original<typeof import('./addresses.ts')>();
  return { isPublicAddress: (address: string) => address === pretended.publicAddress || isPublicAddress(address) };
});
vi.mock('node:https', () => ({
  request: (url: URL, ...others: never[]) => request(new URL(url.href.replace('https:', 'http:')), ...others),
}));

const asked: IncomingMessage[] = [];
const outside = createServer((request, response) => {
  asked.push(request);
  const url = new URL(request.url ?? '', 'http://outside');
  if (url.pathname === '/slow') return;
  if (url.pathname === '/round') return response.writeHead(302, { location: '/round' }).end();
  if (url.pathname === '/to') return response.writeHead(302, { location: url.searchParams.get('at') ?? '' }).end();
  if (url.pathname === '/long') return response.end('x'.repeat(2000));
  let body = '';
  request.on('data', text => {
    body += text;
  });
  request.on('end', () => response.end(JSON.stringify({ method: request.method, body })));
});
let here = '';
let open: Server;
let strict: Server;
beforeAll(async () => {
  await once(outside.listen(0, '127.0.0.1'), 'listening');
  here = `http://127.0.0.1:${(outside.address() as AddressInfo).port}`;
  open = await testServer({ settings: { private: { ALLOW_PRIVATE_ADDRESSES: true } } });
  strict = await testServer();
});
afterAll(async () => {
  outside.closeAllConnections();
  outside.close();
  await open.close();
  await strict.close();
});

test.each([
  ['http://example.com', 'https'],
  ['file:///etc/passwd', 'https'],
  ['https://127.0.0.1/', 'public'],
  ['https://[::1]/', 'public'],
  ['https://2130706433/', 'public'],
  ['https://169.254.169.254/latest/meta-data', 'public'],
  ['https://localhost/', 'public'],
])('%s is not asked', async (address, reason) => {
  await expect(strict.run(() => askOutside(address))).rejects.toThrow(reason);
});

test('a redirect is looked at like the first address', async () => {
  pretended.publicAddress = '127.0.0.1';
  const first = here.replace('http', 'https');
  const redirected = (to: string) => strict.run(() => askOutside(`${first}/to?at=${to}`));
  expect((await redirected(`${first}/`)).ok).toBe(true);
  await expect(redirected('https://127.0.0.2/')).rejects.toThrow('127.0.0.2 is no public address');
  await expect(redirected('https://[::1]/')).rejects.toThrow('::1 is no public address');
  await expect(redirected(`${here}/`)).rejects.toThrow('https');
  pretended.publicAddress = '';
});

test('answers are read whole, up to a length and in time; a redirected POST sends its body once', async () => {
  const sent = { json: { a: 1 }, method: 'POST' as const, headers: { authorization: 'secret' } };
  expect(await open.run(() => askOutsideForJson(here, sent))).toEqual({ method: 'POST', body: '{"a":1}' });
  const elsewhere = here.replace('127.0.0.1', 'localhost');
  const answer = await open.run(() => askOutsideForJson(`${here}/to?at=${elsewhere}/`, sent));
  expect(answer).toEqual({ method: 'GET', body: '' });
  expect(asked.at(-2)?.headers.authorization).toBe('secret');
  expect(asked.at(-1)?.headers.authorization).toBeUndefined();
  await expect(open.run(() => askOutside(`${here}/long`, { maxBytes: 1999 }))).rejects.toThrow('1999');
  await expect(open.run(() => askOutside(`${here}/slow`, { timeoutSeconds: 0.3 }))).rejects.toThrow(Unanswered);
  await expect(open.run(() => askOutside(`${here}/round`))).rejects.toThrow('without end');
});
