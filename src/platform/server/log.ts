import { serverNow } from '#platform/shared/clock.ts';
import { DatabaseAway } from './store/driver.ts';

const secret = /pass|token|secret|code|pin|key$|cookie|authorization/i;

/** Letters of a text in the log. Where a fault happened takes fewer, and nobody's text may fill the disk. */
const longest = 5000;
const cut = (text: string) => (text.length > longest ? `${text.slice(0, longest)}…` : text);

function shown(key: string, value: unknown): unknown {
  if (key && secret.test(key) && value) return '…';
  return typeof value === 'string' ? cut(value) : value;
}

let quiet = false;
/** Tests read failures, not the log. */
export const silenceLog = (silent = true): void => {
  quiet = silent;
};

/** Writes one line to the console. Values under names such as "password", "token" or "code" are left out. */
export function log(message: string, details: Record<string, unknown> = {}): void {
  if (quiet) return;
  const parts = Object.entries(details).map(([key, value]) => `${key}=${JSON.stringify(shown(key, value), shown)}`);
  console.log([new Date(serverNow()).toISOString(), cut(message), ...parts].join(' '));
}

/**
 * A fault that nobody expected, with what is needed to find it. A database that is away has its own line, one for all that
 * fails meanwhile.
 */
export function logFault(message: string, error: unknown, details: Record<string, unknown> = {}): void {
  if (error instanceof DatabaseAway) return;
  log(message, { ...details, fault: error instanceof Error ? (error.stack ?? error.message) : String(error) });
}
