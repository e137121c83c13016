import { makeTeam } from '../tests/support/new-team.ts';
import { startServer } from '../tests/support/server.ts';
import { pageLoadKilobytes } from './page-load.ts';

/** The kilobytes that a phone has loaded when the map shows, from a game's code on: at most 650. */
export default async function playLoad(): Promise<string[]> {
  const server = await startServer();
  try {
    const [, path] = /Play the example game: \S+?(\/login\S+)/.exec(server.output()) ?? [];
    const kilobytes = await pageLoadKilobytes(server.url + path, async page => {
      await makeTeam(page, 'Alpha');
      await page.getByRole('button', { name: 'Continue' }).click();
      await page.getByRole('button', { name: 'The old tree' }).waitFor();
      await page.waitForLoadState('networkidle');
    });
    return [`play-load-kb: ${kilobytes}`];
  } finally {
    await server.stop();
  }
}
