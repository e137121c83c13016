import { startServer } from '../tests/support/server.ts';
import { pageLoadKilobytes } from './page-load.ts';

/** The kilobytes that a player's phone loads before its first page, on a thin line: at most 150. */
export default async function firstLoad(): Promise<string[]> {
  const server = await startServer();
  try {
    return [`player-first-load-kb: ${await pageLoadKilobytes(`${server.url}/login`)}`];
  } finally {
    await server.stop();
  }
}
