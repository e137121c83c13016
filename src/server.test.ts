import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { createInterface } from 'node:readline';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '#platform/server/testing.ts';

/** Another user for the tests, which may run as root, who may write everywhere. */
const nobody = process.getuid?.() === 0 ? { uid: 65534, gid: 65534 } : {};

function start(data: string, user = {}): ChildProcessWithoutNullStreams {
  const env = { ...process.env, DATA: data, PORT: '0', SETTINGS_JSON: '{}' };
  const child = spawn(process.execPath, ['--import', 'tsx', 'src/server.ts'], { env, ...user });
  onTestFinished(() => void child.kill('SIGKILL'));
  return child;
}

async function started(data: string): Promise<{ child: ChildProcessWithoutNullStreams; url: string }> {
  const child = start(data);
  for await (const line of createInterface(child.stdout)) {
    const [url] = /http:\S+/.exec(line) ?? [];
    if (url) return { child, url };
  }
  throw new Error('The server did not start.');
}

/** The output of a server that doesn't start, and its exit code. */
async function refusal(data: string, user = {}): Promise<[line: string, code: number]> {
  const child = start(data, user);
  const [line, [code]] = await Promise.all([text(child.stderr), once(child, 'exit')]);
  return [line, code];
}

test('a second server on the same folder stops with one line, the first goes on; after a crash the next one starts', async () => {
  const data = temporaryFolder();
  const first = await started(data);
  expect(await refusal(data)).toEqual([`Another server already uses the folder ${data}\n`, 1]);
  expect((await fetch(`${first.url}/health`)).status).toBe(200);

  first.child.kill('SIGKILL');
  await once(first.child, 'exit');
  const third = await started(data);
  expect((await fetch(`${third.url}/health`)).status).toBe(200);
  third.child.kill('SIGTERM');
  expect(await once(third.child, 'exit')).toEqual([0, null]);
});

test.each([
  { left: 'parts of a database', file: 'database/base/1' },
  { left: 'files and an empty database', file: 'files/photo' },
])('a copy of the data folder that broke off and left $left is not begun anew', async ({ file }) => {
  const data = temporaryFolder();
  for (const folder of ['database', dirname(file)]) mkdirSync(join(data, folder), { recursive: true });
  writeFileSync(join(data, file), 'kept');
  const before = readdirSync(join(data, 'database'));
  expect(await refusal(data)).toEqual([expect.stringMatching(/^The folder .* Put back the last whole copy .*\n$/), 1]);
  expect(readdirSync(join(data, 'database'))).toEqual(before);
});

test('a data folder with files of another user asks for the right to write, not for another copy', async () => {
  const data = temporaryFolder();
  const database = join(data, 'database');
  mkdirSync(database, { recursive: true });
  for (const folder of [data, database]) chmodSync(folder, 0o777);
  writeFileSync(join(database, 'PG_VERSION'), '17');
  writeFileSync(join(database, 'table'), '', { mode: 0o400 });
  expect(await refusal(data, nobody)).toEqual([
    expect.stringMatching(/permission denied.* Give this user the right .*\n$/),
    1,
  ]);
});
