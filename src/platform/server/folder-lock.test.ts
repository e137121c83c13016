import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from './testing.ts';

const program = `
  const { lockFolder } = await import('./src/platform/server/folder-lock.ts');
  await lockFolder(process.argv[1]).then(() => console.log('held'), error => console.log(error.reason));
  process.stdin.resume();
`;

/** A process that tries to take the folder, then stays. */
async function claim(folder: string): Promise<{ said: string; child: ChildProcess }> {
  const child = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', program, folder], {
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  onTestFinished(() => void child.kill('SIGKILL'));
  const [said] = await once(child.stdout, 'data');
  return { said: String(said).trim(), child };
}

test('of many processes one alone gets the folder, and when it is killed, the next one', async () => {
  const folder = temporaryFolder();
  for (let round = 0; round < 3; round++) {
    const claims = await Promise.all([claim(folder), claim(folder), claim(folder), claim(folder)]);
    const holders = claims.filter(({ said }) => said === 'held');
    expect(holders.length, claims.map(({ said }) => said).join()).toBe(1);
    expect(claims.filter(({ said }) => said === `Another server already uses the folder ${folder}`)).toHaveLength(3);
    for (const { child } of claims) {
      child.kill('SIGKILL');
      await once(child, 'exit');
    }
  }
});
