import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { whyFailed } from '#core/i18n/refusals.ts';
import { readLoginCode } from '#core/login-code.ts';
import type {
  createEasyAccessToken as CreateEasyAccessToken,
  createGroupToken as CreateGroupToken,
  createLobbyGroup as CreateLobbyGroup,
} from '#model/places/code-login.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { accessCode, accessTeam, activeTeam } from '#ui/client-state.ts';
import { refusalText } from '#ui/refusal-text.ts';
import type { Message } from '../ui/message-line.tsx';

const createEasyAccessToken = remote<typeof CreateEasyAccessToken>('createEasyAccessToken');
const createGroupToken = remote<typeof CreateGroupToken>('createGroupToken');
const createLobbyGroup = remote<typeof CreateLobbyGroup>('createLobbyGroup');

/** The message when a way in leads nowhere. */
export type Refusal = Message | undefined;

type Opened = Partial<Awaited<ReturnType<typeof createEasyAccessToken>>>;

export const refusedAs =
  (key: TextKey) =>
  (error?: unknown): Message =>
  () =>
    refusalText(error, i18n.__(key));

/**
 * Keeps the code of a team for the onboarding, which asks it in place of a PIN. Until the phone has joined that team its own
 * one is kept, too: whoever has scanned the wrong code goes back to it.
 */
function keepCode({ accessCode: code, team }: Opened): undefined {
  const isOwnTeam = team !== undefined && team === clientState.get(activeTeam);
  clientState.set(accessCode, isOwnTeam ? undefined : code);
  clientState.set(accessTeam, isOwnTeam ? undefined : team);
}

/** The code is kept for the length of a login, so the login comes first. */
const enter = (token: string, refusal: TextKey, opened: Opened = {}): Promise<Refusal> =>
  pageClient()
    .loginWithToken(token)
    .then(() => keepCode(opened), refusedAs(refusal));

export async function login(username: string, password: string, isScanned = false): Promise<Refusal> {
  const refuse = refusedAs(isScanned ? 'login_qr_error' : 'login_credentials_error');
  if (!username || !password) return refuse();
  return pageClient()
    .loginWithPassword(username, password)
    .then(() => keepCode({}), refuse);
}

export async function loginWithAccessCode(code: string): Promise<Refusal> {
  if (code.length !== 6) return refusedAs('login_lobby_invalid')();
  const opened = await createEasyAccessToken(code).catch(refusedAs('login_quick_access_missing'));
  return typeof opened === 'function' ? opened : enter(opened.stamped.token, 'login_lobby_error', opened);
}

export async function loginToLobby(code: string): Promise<Refusal> {
  if (code.length !== 5) return refusedAs('login_lobby_invalid')();
  const opened = await createGroupToken(code).catch(refusedAs('login_lobby_missing'));
  return typeof opened === 'function' ? opened : enter(opened.token, 'login_lobby_error');
}

/** Opens a game of one's own at this Location. */
export async function createLobbyAndLogin(locationId: string): Promise<Refusal> {
  try {
    const { token } = await createLobbyGroup(locationId);
    return await enter(token, 'login_lobby_create_error');
  } catch (error) {
    return () => refusalText(error, whyFailed(error) || i18n.__('login_lobby_create_error'));
  }
}

/** Signs in by the text of a QR code. */
export async function loginWithScan(scanned: string): Promise<Refusal> {
  const code = readLoginCode(scanned);
  if (!code) return refusedAs('login_qr_invalid_error')();
  if ('lobbyCode' in code) return loginToLobby(code.lobbyCode);
  return 'accessCode' in code ? loginWithAccessCode(code.accessCode) : login(code.username, code.password, true);
}
