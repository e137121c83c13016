import { readScannedRecord } from './scanned-record.ts';

/** What a QR code for signing in holds: an account, or the code of a game. */
export type LoginCode = { username: string; password: string } | { accessCode: string };

/** What the code of a game holds, wherever it is shown. */
export const writeLoginCode = (accessCode: string): string => JSON.stringify({ accessCode });

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

export function readLoginCode(scanned: string): LoginCode | undefined {
  const code = readScannedRecord(scanned);
  if (!code) return undefined;
  const { username, password, accessCode } = code;
  if (isText(username) && isText(password)) return { username, password };
  return isText(accessCode) ? { accessCode } : undefined;
}
