import { createCipheriv, createDecipheriv, hash } from 'node:crypto';
import { repeatingJob } from './jobs.ts';
import { everyNight } from './rhythms.ts';
import { serverRunning } from './running.ts';
import type { Server } from './server.ts';
import { serverPart } from './server-parts.ts';
import type { Statement } from './store/driver.ts';

/**
 * The answer to a call, kept for a day, so that the same call never changes anything twice. An answer can hold a login
 * token: only the caller's own id of the call opens it, and the database has nothing but that id's digest.
 */
export const recordIdOf = (call: string) => hash('sha256', `call ${call}`, 'base64url');
const keyOf = (call: string) => hash('sha256', `answer ${call}`, 'buffer');

// Each key encrypts a single answer, so the same initialisation vector is safe.
const start = Buffer.alloc(12);

/** Most answers are one of these. They hold no secret and are stored as they are. */
const plain = ['null', 'true', 'false'];

function seal(answer: string, call: string): string {
  if (plain.includes(answer)) return answer;
  const cipher = createCipheriv('aes-256-gcm', keyOf(call), start);
  return Buffer.concat([cipher.update(answer, 'utf8'), cipher.final(), cipher.getAuthTag()]).toString('base64');
}

function unseal(sealed: string, call: string): string {
  if (plain.includes(sealed)) return sealed;
  const bytes = Buffer.from(sealed, 'base64');
  const decipher = createDecipheriv('aes-256-gcm', keyOf(call), start);
  decipher.setAuthTag(bytes.subarray(-16));
  return decipher.update(bytes.subarray(0, -16), undefined, 'utf8') + decipher.final('utf8');
}

/** `call` is the id of the caller and that of the call: two callers may use the same id for different calls. */
export const recordCall = (call: string, answer: string): Statement => ({
  sql: 'INSERT INTO calls (id, answer) VALUES ($1, $2)',
  values: [recordIdOf(call), seal(answer, call)],
});

export async function recordedAnswer(server: Server, call: string): Promise<string | undefined> {
  const id = recordIdOf(call);
  const [row] = await server.driver.query('SELECT answer FROM calls WHERE id = $1', [id]);
  return row && unseal(row.answer as string, call);
}

serverPart({
  name: 'call records',
  tables: 'CREATE TABLE IF NOT EXISTS calls (id text PRIMARY KEY, answer text NOT NULL, at timestamptz DEFAULT now())',
});

/** Records that are forgotten in one statement: on the embedded store everybody waits for it. */
const forgottenAtOnce = 5000;

repeatingJob(
  'forget old calls',
  everyNight,
  async () => {
    const { driver } = serverRunning().server;
    const old = `SELECT ctid FROM calls WHERE at < now() - interval '1 day' LIMIT ${forgottenAtOnce}`;
    let forgotten: number;
    do {
      const rows = await driver.query(`DELETE FROM calls WHERE ctid = ANY(ARRAY(${old})) RETURNING 1`);
      forgotten = rows.length;
    } while (forgotten === forgottenAtOnce);
  },
  { outside: 'database' },
);
