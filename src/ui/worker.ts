import { when } from 'mobx';
import type { Client } from '#platform/client/client.ts';
import { pageClient } from '#platform/client/page.ts';
import { Failure } from '#platform/shared/failures.ts';
import { publicSettings } from '#platform/shared/settings.ts';

/** A connection to the server that does the slow work, signed in like the page. */
export class Worker {
  readonly worker: Client;

  constructor(address: string) {
    this.worker = pageClient().connectTo(address);
  }

  /** Calls that still wait get no answer. */
  destroyWorker(): void {
    console.info('disconnect!');
    this.worker.close();
  }
}

/** Milliseconds in which a server that starts again is back. */
const patience = 30_000;

/** Asks slow questions of the deployment's own server for them, if it has one. The line closes with the answer. */
export async function askWorker<Answer>(ask: (client: Client) => Promise<Answer>): Promise<Answer> {
  const { WORKER_URL } = publicSettings();
  if (!WORKER_URL) return ask(pageClient());
  const connection = new Worker(WORKER_URL);
  try {
    // A question waits for its line, and nobody would hear that there is none.
    await when(() => connection.worker.connection.status === 'connected', { timeout: patience }).catch(() => {
      throw new Failure('connection-lost', `The server ${WORKER_URL} can’t be reached`);
    });
    return await ask(connection.worker);
  } finally {
    connection.destroyWorker();
  }
}
