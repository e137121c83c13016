import { setTimeout as sleep } from 'node:timers/promises';
import { serverPart } from './server-parts.ts';
import { passed } from './steady-clock.ts';
import type { Driver } from './store/driver.ts';

/** Milliseconds for which an answer holds, however many ask. */
const holdsMs = 1000;

/** Milliseconds after which a database that says nothing counts as away. */
const patienceMs = 5000;

/**
 * Fails where the database takes no changes. One that only reads refuses the number, and a full disk the many rows, for
 * which there is no room in memory.
 */
const change = `BEGIN; SET LOCAL work_mem = '64kB';
  SELECT nextval('versions'), count(*) FROM generate_series(1, 10000); COMMIT`;

async function takesChanges({ embedded, query, script }: Driver): Promise<boolean> {
  // An embedded database that gives up ends its server.
  const works = embedded ? query('SELECT 1') : script(change);
  return Promise.race([
    works.then(
      () => true,
      () => false,
    ),
    sleep(patienceMs, false, { ref: false }),
  ]);
}

serverPart({
  name: 'health',
  start({ http, driver }) {
    let askedAt = Number.NEGATIVE_INFINITY;
    let isWell = Promise.resolve(false);
    http.get('/health', async (_request, reply) => {
      if (passed() > askedAt + holdsMs) {
        askedAt = passed();
        isWell = takesChanges(driver);
      }
      const [status, text] = (await isWell) ? [200, 'ok'] : [503, 'The database takes no changes'];
      return reply.code(status).header('cache-control', 'no-store').type('text/plain').send(text);
    });
  },
});
