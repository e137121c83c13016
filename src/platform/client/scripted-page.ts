import { vi } from 'vitest';
import { write } from '#platform/shared/wire.ts';
import type { Client } from './client.ts';
import { createPageClient } from './page.ts';
import { ScriptedServer, settled } from './scripted-server.ts';
import { memoryStorage } from './storage.ts';

/** Gives a page that somebody has signed in to, before a server that says what the test tells it to. */
export async function signedInPage(): Promise<{ server: ScriptedServer; client: Client }> {
  vi.stubGlobal('location', { origin: 'http://server' });
  const storage = memoryStorage();
  storage.setItem('login', write({ userId: 'ann', token: 'ann-token' }));
  const server = new ScriptedServer();
  server.userOf = () => 'ann';
  const client = createPageClient({ storage, tab: memoryStorage(), WebSocket: server.WebSocket });
  await settled();
  return { server, client };
}
