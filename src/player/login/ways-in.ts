import { i18n } from '#core/i18n/i18n.ts';
import { readLoginCode } from '#core/login-code.ts';
import type {
  createEasyAccessToken as CreateEasyAccessToken,
  createGroupToken as CreateGroupToken,
  createLobbyGroup as CreateLobbyGroup,
} from '#model/places/code-login.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { accessCode, accessTeam, activeTeam } from '#ui/client-state.ts';

const createEasyAccessToken = remote<typeof CreateEasyAccessToken>('createEasyAccessToken');
const createGroupToken = remote<typeof CreateGroupToken>('createGroupToken');
const createLobbyGroup = remote<typeof CreateLobbyGroup>('createLobbyGroup');

/** Each way in gives what the player has to be told when it leads nowhere. */
type Refusal = string | undefined;

type Opened = Partial<Awaited<ReturnType<typeof createEasyAccessToken>>>;

const wasRefused = (login: Promise<void>): Promise<boolean> =>
  login.then(
    () => false,
    () => true,
  );

/** Keeps the code of a team for the onboarding, which asks it in place of a PIN. */
function keepCode({ accessCode: code, team }: Opened): void {
  const isOwnTeam = team !== undefined && team === clientState.get(activeTeam);
  clientState.set(accessCode, isOwnTeam ? undefined : code);
  clientState.set(accessTeam, isOwnTeam ? undefined : team);
  // Whoever comes with another team's code wants to play there.
  if (team && !isOwnTeam) clientState.set(activeTeam, undefined);
}

async function enter(token: string, refusal: string, opened: Opened = {}): Promise<Refusal> {
  if (await wasRefused(pageClient().loginWithToken(token))) return refusal;
  // Not before: what is kept belongs to whoever is signed in.
  keepCode(opened);
}

export async function login(username: string, password: string, isScanned = false): Promise<Refusal> {
  const refusal = i18n.__(isScanned ? 'login_qr_error' : 'login_credentials_error');
  if (!username || !password || (await wasRefused(pageClient().loginWithPassword(username, password)))) return refusal;
  keepCode({});
}

export async function loginWithAccessCode(code: string): Promise<Refusal> {
  if (code.length !== 6) return i18n.__('login_lobby_invalid');
  const opened = await createEasyAccessToken(code).catch(() => undefined);
  if (!opened) return i18n.__('login_quick_access_missing');
  return enter(opened.stamped.token, i18n.__('login_lobby_error'), opened);
}

export async function loginToLobby(code: string): Promise<Refusal> {
  if (code.length !== 5) return i18n.__('login_lobby_invalid');
  const opened = await createGroupToken(code).catch(() => undefined);
  if (!opened) return i18n.__('login_lobby_missing');
  return enter(opened.token, i18n.__('login_lobby_error'));
}

/** Opens a game of one's own at this Location. */
export async function createLobbyAndLogin(locationId: string): Promise<Refusal> {
  const refusal = i18n.__('login_lobby_create_error');
  try {
    const { token } = await createLobbyGroup(locationId);
    return await enter(token, refusal);
  } catch (error) {
    return error instanceof Error ? error.message : refusal;
  }
}

/** Signs in by the text of a QR code. */
export async function loginWithScan(scanned: string): Promise<Refusal> {
  const code = readLoginCode(scanned);
  if (!code) return i18n.__('login_qr_invalid_error');
  return 'accessCode' in code ? loginWithAccessCode(code.accessCode) : login(code.username, code.password, true);
}
