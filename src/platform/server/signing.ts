import { createHmac, randomBytes } from 'node:crypto';
import { serverRunning } from './running.ts';
import { isSameSecret } from './same-secret.ts';
import type { Server } from './server.ts';
import { serverPart } from './server-parts.ts';

const keys = new WeakMap<Server, string>();

/** A text that proves that one of this database's instances has said these words: its purpose first, then the matter. */
export function sign(purpose: string, ...matter: (string | number)[]): string {
  const key = keys.get(serverRunning().server);
  if (!key) throw new Error('This server signs nothing.');
  return createHmac('sha256', key)
    .update(JSON.stringify([purpose, ...matter]))
    .digest('base64url');
}

export function isSigned(signature: string | undefined, purpose: string, ...matter: (string | number)[]): boolean {
  return isSameSecret(signature ?? '', sign(purpose, ...matter));
}

serverPart({
  name: 'signing',
  tables: 'CREATE TABLE IF NOT EXISTS signing_keys (name text PRIMARY KEY, key text NOT NULL)',
  async start(server) {
    const fresh = randomBytes(32).toString('base64url');
    // The first instance on a database makes the key, all others take it over.
    const [row] = await server.driver.query(
      `INSERT INTO signing_keys (name, key) VALUES ('all', $1) ON CONFLICT (name) DO UPDATE SET name = 'all' RETURNING key`,
      [fresh],
    );
    keys.set(server, row?.key as string);
  },
});
