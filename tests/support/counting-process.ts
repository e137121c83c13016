import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';

/** Starts a counting server in a process of its own. */
export async function startCounting(env: NodeJS.ProcessEnv): Promise<ChildProcess> {
  const server = fork(new URL('counting-server.ts', import.meta.url), {
    execArgv: ['--import', 'tsx'],
    env: { ...process.env, ...env },
  });
  await once(server, 'message');
  return server;
}
