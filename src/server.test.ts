import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '#platform/server/testing.ts';

const data = temporaryFolder();

function start(): ChildProcessWithoutNullStreams {
  const env = { ...process.env, DATA: data, PORT: '0', SETTINGS_JSON: '{}' };
  const child = spawn(process.execPath, ['--import', 'tsx', 'src/server.ts'], { env });
  onTestFinished(() => void child.kill('SIGKILL'));
  return child;
}

async function started(): Promise<{ child: ChildProcessWithoutNullStreams; url: string }> {
  const child = start();
  for await (const line of createInterface(child.stdout)) {
    const [url] = /http:\S+/.exec(line) ?? [];
    if (url) return { child, url };
  }
  throw new Error('The server did not start.');
}

test('a second server on the same folder stops with one line, the first goes on; after a crash the next one starts', async () => {
  const first = await started();
  const second = start();
  const [line, [code]] = await Promise.all([text(second.stderr), once(second, 'exit')]);
  expect([line, code]).toEqual([`Another server already uses the folder ${data}\n`, 1]);
  expect((await fetch(`${first.url}/health`)).status).toBe(200);

  first.child.kill('SIGKILL');
  await once(first.child, 'exit');
  const third = await started();
  expect((await fetch(`${third.url}/health`)).status).toBe(200);
  third.child.kill('SIGTERM');
  expect(await once(third.child, 'exit')).toEqual([0, null]);
});
