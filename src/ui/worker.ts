import type { Client } from '#platform/client/client.ts';
import { pageClient } from '#platform/client/page.ts';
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

/** Asks slow questions of the deployment's own server for them, if it has one. The line closes with the answer. */
export async function askWorker<Answer>(ask: (client: Client) => Promise<Answer>): Promise<Answer> {
  const { WORKER_URL } = publicSettings();
  if (!WORKER_URL) return ask(pageClient());
  const connection = new Worker(WORKER_URL);
  try {
    return await ask(connection.worker);
  } finally {
    connection.destroyWorker();
  }
}
