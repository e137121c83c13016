/*
 * Holds the folder and the bucket to the same expectations, through two running servers, and then
 * tests what is special to one of them. Code inside a server's run gets that server's storage. The
 * tests share one data folder, one bucket and its switches, so keys and order matter: "anything/"
 * has to be empty until the test of tickets has looked. Closed prefixes and the rule for kept
 * contents belong to the module, not to a server, and outlast the test that sets them.
 */
import { once } from 'node:events';
import { mkdtemp, readdir, rm, utimes } from 'node:fs/promises';
import { request as sendRequest } from 'node:http';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { z } from 'zod';
import { createNodeClient } from '#platform/client/client-node.ts';
import { Upload } from '#platform/client/upload.ts';
import { Failure } from '#platform/shared/failures.ts';
import { requestUpload, uploadDirective } from '#platform/shared/upload-directives.ts';
import { eventually } from '#tests/support/eventually.ts';
import { objectStorage } from '#tests/support/object-storage.ts';
import type { Server } from '../server.ts';
import { callAs, temporaryFolder, testServer } from '../testing.ts';
import '../upload-tickets.ts';
import { copyFolder } from './copy-folder.ts';
import { closeToVisitors, keepContents } from './file-storage.ts';
import { FolderStorage } from './folder-storage.ts';
import { S3Storage } from './s3-storage.ts';
import { fileAddress, fileAddresses, keyAt, storage } from './storage.ts';

const pictures = uploadDirective('test pictures', {
  types: ['image/png'],
  maxBytes: 1000,
  meta: z.object({ folder: z.string() }),
});
// An answer that ends with a slash is a folder, in which the file gets a name of its own. The
// directive below answers with a whole key instead, so its tests know beforehand where a file will
// lie.
pictures.authorise((_call, _file, { folder }) => {
  if (folder === 'closed') throw new Failure(403, 'Closed');
  return `pictures/${folder}/`;
});
const anything = uploadDirective('test anything', { maxBytes: 50_000_000, meta: z.undefined() });
anything.authorise((_call, { name }) => `anything/${name}`);

let data: string;
let objects: Awaited<ReturnType<typeof objectStorage>>;
const servers: Record<string, Server> = {};
/**
 * Looks the server up when a test runs: the tests are declared before beforeAll has started any
 * server.
 */
const on = (kind: string) => servers[kind] as Server;
beforeAll(async () => {
  data = await mkdtemp(join(tmpdir(), 'files-'));
  objects = await objectStorage();
  servers.folder = await testServer({ data });
  servers.s3 = await testServer({ data, settings: { private: objects.settings } });
});
afterAll(async () => {
  // The servers stop first, so that none still writes into the folder while it is removed.
  await Promise.all(Object.values(servers).map(server => server.close()));
  objects.server.close();
  await rm(data, { recursive: true });
});

describe.each(['folder', 's3'])('files in %s', kind => {
  test('are put, measured, read, listed and removed', () =>
    on(kind).run(async () => {
      const files = storage();
      await files.put('a/log-1', 'one');
      // A stream without a length: the bucket's storage collects it in memory before sending. The
      // next one says 5 bytes and is passed on as a stream, with its type taken from the name.
      await files.put("a/b/it's(2)!.mp3", Readable.from([Buffer.from('t'), Buffer.from('wo')]));
      await files.put('ab/x.txt', Readable.from([Buffer.from('th'), Buffer.from('ree')]), undefined, 5);
      await files.put('a/log-1', 'once');
      expect(await files.length('a/log-1')).toBe(4);
      expect(await text((await files.read("a/b/it's(2)!.mp3")) ?? Readable.from([]))).toBe('two');
      // "ab/x.txt" must not show up here, as the slash belongs to the prefix. The apostrophe in
      // the first key also has to survive the XML in which a bucket lists its files.
      expect(await files.list('a/')).toMatchObject([
        { key: "a/b/it's(2)!.mp3", length: 3 },
        { key: 'a/log-1', length: 4 },
      ]);
      expect(await files.list('a/l')).toHaveLength(1);
      expect(await files.list('ab/')).toMatchObject([{ key: 'ab/x.txt', length: 5 }]);
      expect(await files.list('none/')).toEqual([]);
      // Removing "none/x", which never existed, has to pass quietly.
      for (const key of ['a/log-1', 'none/x']) await files.remove(key);
      expect([await files.length('a/log-1'), await files.read('a/log-1')]).toEqual([undefined, undefined]);
    }));

  test.each(['../x', 'a/../../x', '/x', 'a//x', 'a/', '.incoming/x', 'a\\x', 'a/\0', ''])(
    'never have the key %j',
    key =>
      on(kind).run(async () => {
        await expect(storage().put(key, 'x')).rejects.toThrow('key');
        await expect(async () => storage().read(key)).rejects.toThrow('key');
      }),
  );

  test('go straight there from a client, to a place that the server chose', async () => {
    const client = createNodeClient({ url: on(kind).url });
    const upload = new Upload(pictures, { folder: 'new' }, client);
    const seen: number[] = [];
    const file = new File(['picture'], 'Füchse & Co.PNG', { type: 'image/png' });
    const address = await upload.send(file, sent => seen.push(sent));
    // The name is made fit for a key: the accent goes, the blanks and "&" become one hyphen, the
    // ending becomes small, and 17 more characters keep files of the same name apart.
    expect(address).toMatch(/\/pictures\/new\/Fuchse-Co-\w{17}\.png$/);
    // Progress is a share from 0 to 1, and undefined again once the upload is over.
    expect([seen, upload.progress]).toEqual([[0, 1], undefined]);
    const [stored] = await on(kind).run(() => storage().list('pictures/new/'));
    expect(stored?.length).toBe(7);
    expect(on(kind).settings.public.S3_BASE_URL).toBe(address.slice(0, address.indexOf('/pictures/')));
    client.close();
  });

  test('are refused by both sides when they are too large, of another type, or not allowed; an upload can be cancelled', async () => {
    const client = createNodeClient({ url: on(kind).url });
    const send = (directive: typeof pictures, folder: string, file: File) =>
      new Upload(directive, { folder }, client).send(file);
    // One byte more than the directive allows.
    const large = new File([new Uint8Array(1001)], 'x.png', { type: 'image/png' });
    const page = new File(['<script>'], 'x.png', { type: 'text/html' });
    const fine = new File(['x'], 'x.png', { type: 'image/png' });
    // A client that knows no limits. It keeps the directive's name, so the server still applies
    // its own limits, and the refusals of the second round have to come from there.
    const unlimited = { ...pictures, types: undefined, maxBytes: 1e9 };
    for (const directive of [pictures, unlimited]) {
      await expect(send(directive, 'a', large)).rejects.toMatchObject({ code: 413 });
      await expect(send(directive, 'a', page)).rejects.toMatchObject({ code: 415 });
    }
    await expect(send(pictures, 'closed', fine)).rejects.toMatchObject({ code: 403 });
    const upload = new Upload(pictures, { folder: 'a' }, client);
    const sending = upload.send(fine);
    upload.abort();
    await expect(sending).rejects.toMatchObject({ code: 'Aborted' });
    // Shows that neither the refused files nor the cancelled one left anything behind.
    expect(await on(kind).run(() => storage().list('pictures/a/'))).toEqual([]);
    client.close();
  });

  test('are taken only as the server has allowed them', async () => {
    const ask = (name: string, size: number) =>
      callAs(on(kind), null, requestUpload, 'test anything', { id: 'x', name, type: '', size }, null);
    const put = async (url: string, headers: Record<string, string>, body: string) => {
      // The folder's ticket is a path and needs the server's address before it; a bucket's ticket
      // is a whole address, for which the second argument doesn't count.
      const request = sendRequest(new URL(url, on(kind).url), { method: 'PUT', headers });
      const answered = once(request, 'response');
      request.end(body);
      return (await answered)[0].statusCode;
    };
    const { url, headers } = await ask('x.gpx', 3);
    // The signature covers the key, so a ticket for one file opens no other.
    expect(await put(url.replace('x.gpx', 'y.gpx'), headers, 'abc')).toBe(403);
    // The two storages refuse with different codes, hence the loose comparison. In the folder, the
    // changed length breaks the signature (403), four bytes for a ticket of three are too many
    // (413), and the other type gives 415.
    expect(await put(url.replace(/length=3/, 'length=4'), headers, 'abcd')).toBeGreaterThan(400);
    expect(await put(url, headers, 'abcd')).toBeGreaterThan(400);
    expect(await put(url, { ...headers, 'content-type': 'text/html' }, 'abc')).toBeGreaterThan(400);
    expect(await on(kind).run(() => storage().list('anything/'))).toEqual([]);
    // The refused tries haven't used the ticket up.
    expect(await put(url, headers, 'abc')).toBeLessThan(300);
    expect(await on(kind).run(() => storage().length('anything/x.gpx'))).toBe(3);
    await expect(ask('../x', 3)).rejects.toMatchObject({ code: 400 });
  });
});

test('a file that was sent by half leaves nothing behind', async () => {
  const { url, headers } = await callAs(
    on('folder'),
    null,
    requestUpload,
    'test anything',
    { id: 'x', name: 'half.mp4', type: '', size: 10_000 },
    null,
  );
  const { port, host } = new URL(on('folder').url);
  // A bare socket can promise 10000 bytes, as the ticket says, and break off after three.
  const socket = connect(Number(port));
  const incoming = () => readdir(join(data, 'files/.incoming'));
  socket.write(
    `PUT ${url} HTTP/1.1\r\nhost: ${host}\r\ncontent-type: ${headers['content-type']}\r\ncontent-length: 10000\r\n\r\nabc`,
  );
  // Waits until the upload has reached the disk. Broken off earlier, it might never have begun to
  // write, and the empty folder below would prove nothing.
  await eventually(async () => expect(await incoming()).toHaveLength(1));
  socket.destroy();
  // The broken upload itself has to clean up: prepare would spare a file this young.
  await eventually(async () => expect(await incoming()).toEqual([]));
  expect(await on('folder').run(() => storage().length('anything/half.mp4'))).toBeUndefined();
});

test('no address leads to a closed file, though the server reads it', async () => {
  closeToVisitors('reports/');
  await on('folder').run(() => storage().put('reports/log-1', 'secret'));
  // The second spelling would reach the same file on a disk that doesn't tell capital from small
  // letters.
  for (const key of ['reports/log-1', 'Reports/log-1']) {
    expect((await fetch(`${on('folder').url}/files/${key}`)).status).toBe(404);
  }
  expect(await on('folder').run(() => storage().length('reports/log-1'))).toBe(6);
  const opened = () => on('s3').run(() => (storage() as S3Storage).openedPrefixes());
  expect(await opened()).toEqual([]);
  // From here on the bucket lets anybody read, whatever the access list of a file says.
  objects.readers.areAll = true;
  expect(await opened()).toEqual(['reports/']);
  // The trial files are gone, also the one that turned out to be readable.
  expect(await on('s3').run(() => storage().list('reports/'))).toEqual([]);
});

test('files move from the folder into a bucket, where their old addresses lead', async () => {
  // A fresh folder, but the bucket of the running server, which is asked for the old addresses
  // below.
  const moving = { data: temporaryFolder(), settings: on('s3').settings };
  const folder = new FolderStorage(moving);
  const bucket = new S3Storage(moving.settings);
  await folder.prepare();
  // An hour back, so that whatever the bucket receives during this test is clearly newer than
  // these files.
  const longAgo = new Date(Date.now() - 3_600_000);
  for (const key of ['old/fox.png', 'old/owl.mp3', 'reports/log-2']) {
    await folder.put(key, key);
    await utimes(join(folder.folder, key), longAgo, longAgo);
  }
  closeToVisitors('reports/');
  objects.readers.areAll = true;
  // The refusal comes before the first file is copied: the next run still finds none present.
  await expect(copyFolder(folder, bucket)).rejects.toMatchObject({ code: 'open-bucket' });
  objects.readers.areAll = false;
  expect(await copyFolder(folder, bucket)).toEqual({ copied: 3, present: 0 });
  // A file that has changed in the bucket since then stays.
  await bucket.put('old/fox.png', 'newer');
  await folder.put('old/late.png', 'late');
  // Only the late file is copied. The three present ones include the picture that differs by now,
  // and its 5 bytes below are those of "newer".
  expect(await copyFolder(folder, bucket)).toEqual({ copied: 1, present: 3 });
  expect((await bucket.list('old/')).map(({ key, length }) => [key, length])).toEqual([
    ['old/fox.png', 5],
    ['old/late.png', 4],
    ['old/owl.mp3', 11],
  ]);

  // Without "manual", fetch would follow the redirect and hide its status and location.
  const ask = (key: string) => fetch(`${on('s3').url}/files/${key}`, { redirect: 'manual' });
  const { status, headers } = await ask('old/fox.png');
  expect([status, headers.get('location')]).toEqual([302, `${objects.url}/bucket/old/fox.png`]);
  expect(headers.get('access-control-allow-origin')).toBe('*');
  for (const key of ['reports/log-2', '%2e%2e/x']) expect((await ask(key)).status).toBe(404);
  await on('s3').run(() => {
    for (const address of fileAddresses('old/fox.png')) expect(keyAt(address)).toBe('old/fox.png');
    // The address in use comes first, then the one from the time of the folder. Both lead back to
    // the key, but the same path on a foreign host doesn't.
    expect(fileAddresses('x')).toEqual([`${objects.url}/bucket/x`, '/files/x']);
    expect(keyAt('https://elsewhere.example/files/x')).toBeUndefined();
  });
});

test('the start tries to store a file, which a wrong key or region makes fail; the storage says why', async () => {
  const { settings } = on('s3');
  // Passes with the right settings, so the failures below come from the mistyped value alone. The
  // region is part of what is signed, so a wrong one fails just like a wrong key.
  await new S3Storage(settings).tryOpenFile();
  for (const mistyped of [{ AWS_SECRET_ACCESS_KEY: 'mistyped' }, { S3_REGION: 'eu-central-1' }]) {
    const files = new S3Storage({ ...settings, private: { ...settings.private, ...mistyped } });
    await expect(files.tryOpenFile()).rejects.toThrow(/403 Wrong .*: The signature differs/);
  }
});

test('a file comes whole from a bucket that is busy for a moment, also when its connection breaks on the way', () =>
  on('s3').run(async () => {
    const film = 'film '.repeat(100_000);
    await storage().put('v/long.mp4', film);
    // Each request uses up one fault. The first GET is busy and is repeated; the second breaks
    // off, so the rest is asked for by range; that request is busy, its repetition breaks off too,
    // and a fifth brings the end. The file is stored before, so that put meets no fault.
    objects.faults.push('is busy', 'breaks off', 'is busy', 'breaks off');
    const read = await storage().read('v/long.mp4');
    expect(read && (await text(read)) === film).toBe(true);
    // Nothing is left over, so the reading really went through all four.
    expect(objects.faults).toEqual([]);
  }));

test.each([
  [undefined, 'https://bucket.s3.eu-west-1.amazonaws.com'],
  ['us-east-1', 'https://bucket.s3.us-east-1.amazonaws.com'],
])('a bucket of the region %s stands at %s', (S3_REGION, base) => {
  // Without an endpoint or a public base, the address is built from bucket and region, and an
  // undefined region falls back to the default.
  const account = { AWS_ACCESS_KEY_ID: 'key', AWS_SECRET_ACCESS_KEY: 'secret' };
  expect(new S3Storage({ public: {}, private: { ...account, S3_BUCKET: 'bucket', S3_REGION } }).base).toBe(base);
});

test('a file that somebody counts on keeps its content, also from what was on its way', async () => {
  const kept = new Set<string>();
  // The rule asks the set anew each time, so the test can change its mind between uploads.
  keepContents(async key => kept.has(key));
  const ask = () =>
    callAs(on('folder'), null, requestUpload, 'test anything', { id: 'x', name: 'fox.gpx', type: '', size: 3 }, null);
  const { url, headers, address } = await ask();
  const put = (body: string) => fetch(on('folder').url + url, { method: 'PUT', headers, body });
  const stored = async () => (await fetch(on('folder').url + address)).text();
  kept.add('anything/fox.gpx');
  // The key is kept already, yet the first upload goes through: there is no content yet that could
  // be exchanged.
  expect([(await put('one')).status, await stored()]).toEqual([201, 'one']);
  // The sender hears 201 again, but the bytes are dropped and "one" stays. A new ticket is refused
  // outright with 409.
  expect([(await put('two')).status, await stored()]).toEqual([201, 'one']);
  await expect(ask()).rejects.toMatchObject({ code: 409 });
  kept.clear();
  // The same ticket works a third time, now that nobody counts on the file.
  expect([(await put('two')).status, await stored()]).toEqual([201, 'two']);
});

test('a served file plays from any place, is kept, and never acts as a page', async () => {
  const get = async (key: string, headers: Record<string, string> = {}) => {
    const address = await on('folder').run(async () => {
      await storage().put(key, '<script>0</script>');
      return fileAddress(key);
    });
    return fetch(on('folder').url + address, { headers });
  };
  const part = await get('v/film.mp4', { range: 'bytes=1-6' });
  // Both ends of a range count: bytes 1 to 6 of these 18 are the word after the first "<".
  expect([part.status, await part.text(), part.headers.get('content-range')]).toEqual([206, 'script', 'bytes 1-6/18']);
  expect(part.headers.get('content-type')).toBe('video/mp4');
  expect(part.headers.get('cache-control')).toContain('max-age=604800');
  // Endings in neither table, and a name without one: all are handed out as downloads of no
  // particular type.
  for (const name of ['x.html', 'x.svg', 'x.js', 'log-1']) {
    const { headers } = await get(`v/${name}`);
    expect(headers.get('content-type')).toBe('application/octet-stream');
    expect(headers.get('content-disposition')).toBe('attachment');
    expect(headers.get('content-security-policy')).toContain('sandbox');
    expect(headers.get('x-content-type-options')).toBe('nosniff');
  }
  // A bare socket again, as fetch would resolve the dots before sending. With HTTP/1.0 the server
  // closes the connection after its answer, which lets the reading end.
  const socket = connect(Number(new URL(on('folder').url).port));
  socket.end('GET /files/../../../../etc/passwd HTTP/1.0\r\n\r\n');
  expect(await text(socket)).not.toContain('root:');
  socket.destroy();
});
