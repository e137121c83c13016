import { readScannedRecord } from './scanned-record.ts';

/** The content of a QR code for signing in: an account, the code of a game, or of one that visitors started. */
type LoginCode = { username: string; password: string } | { accessCode: string } | { lobbyCode: string };

/** The QR code's text for the code of a game, wherever it is shown. */
export const writeLoginCode = (accessCode: string): string => JSON.stringify({ accessCode });

/** The address that opens a game in any browser, in the language of its reader unless another is named. */
export const writeAccessLink = (base: string, accessCode: string, language?: string): string =>
  new URL(`/login?${new URLSearchParams({ qac: accessCode, ...(language && { lang: language }) })}`, base).href;

/** The address of the players' door with the code of a visitors' game filled in. */
export const writeLobbyLink = (base: string, lobbyCode: string, language: string): string =>
  new URL(`/login?${new URLSearchParams({ lobby: lobbyCode, lang: language })}`, base).href;

function readLink(scanned: string): LoginCode | undefined {
  try {
    const { searchParams } = new URL(scanned);
    const [lobbyCode, accessCode] = [searchParams.get('lobby'), searchParams.get('qac')];
    if (lobbyCode) return { lobbyCode };
    return accessCode ? { accessCode } : undefined;
  } catch {
    return undefined;
  }
}

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

export function readLoginCode(scanned: string): LoginCode | undefined {
  const code = readScannedRecord(scanned);
  if (!code) return readLink(scanned);
  const { username, password, accessCode } = code;
  if (isText(username) && isText(password)) return { username, password };
  return isText(accessCode) ? { accessCode } : undefined;
}
