import { once } from 'node:events';
import { createServer } from 'node:net';
import { Failure, reasonOf } from '#platform/shared/failures.ts';

/** What whoever starts the server reads when it can't listen. */
export function notListening(error: NodeJS.ErrnoException, port: number): Failure {
  return error.code === 'EADDRINUSE'
    ? new Failure(
        'port-in-use',
        `Port ${port} is in use: end the other program, or name another port in the variable PORT`,
      )
    : new Failure('no-port', `The server can't listen where HOST and PORT say: ${reasonOf(error)}`);
}

/** Refuses a start that could not listen before it changes anything: the first password is told only once. */
export async function requireFreePort(port: number, host: string): Promise<void> {
  if (!port) return;
  const trial = createServer().listen(port, host);
  await once(trial, 'listening').catch(error => {
    throw notListening(error, port);
  });
  await new Promise(resolve => trial.close(resolve));
}
