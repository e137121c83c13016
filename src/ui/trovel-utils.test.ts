import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { i18n } from '#core/i18n/i18n.ts';
import { type PlayerState, startPage } from '#core/start-page.ts';
import { type PlayersGroup, provideSurroundings, type Surroundings } from './surroundings.ts';
import { TrovelUtils } from './trovel-utils.ts';
import { TrovelUtilsNew } from './trovel-utils-new.ts';

const group: PlayersGroup = {
  _id: 'G',
  groupLanguages: ['nl', 'en'],
  game: { genericProperties: { gameTypeTheme: 'T' } },
};

const player = (state: Partial<PlayerState>) => ({
  roles: ['group'],
  player: {
    groupId: 'G',
    theme: { uiVersion: 'new' as const },
    disclaimerAccepted: false,
    team: 'none' as const,
    ...state,
  },
});

test.each([
  [player({}), 'disclaimer_new'],
  [player({ disclaimerAccepted: true }), 'onboarding_new'],
  [player({ team: 'gone' }), 'onboarding_new'],
  [player({ team: 'plays' }), 'play.home_new G'],
  [player({ theme: {} }), 'play.disclaimer'],
  [player({ theme: { uiVersion: 'old' }, disclaimerAccepted: true }), 'teamSelection'],
  [player({ theme: {}, team: 'plays' }), 'play.home G'],
  [{ roles: ['group'] }, 'logout'],
  [{ roles: ['gameleader'], hostGroupId: 'H' }, 'gameleaderDashboard H'],
  [{ roles: ['gameleader'] }, 'gameleaderGroupSelection'],
  [{ roles: ['admin'] }, 'adminMain'],
  [{ roles: ['root'] }, 'adminMain'],
  [{ roles: ['api'] }, undefined],
  [{ roles: ['admin', 'gameleader'] }, undefined],
  [{ roles: [] }, undefined],
])('%j starts on %s', (visitor, page) => {
  const start = startPage(visitor);
  expect(start && [start.name, start.parameters?._id].filter(Boolean).join(' ')).toBe(page);
});

/** A client whose server answers as told. */
function client(page: string, roles: string[], changes: Partial<Surroundings['operations']> = {}) {
  const surroundings = {
    settings: { DEFAULT_LANG: 'de' },
    page,
    go: vi.fn(),
    notify: vi.fn(),
    partition: undefined as string | undefined,
    adminLanguage: undefined as string | undefined,
    activeTeam: undefined as string | undefined,
    disclaimerAccepted: false,
    replica: {
      team: (id: string) => (id === 'team' ? { teamLanguage: 'fr' } : undefined),
      icon: (id: string) => (id === 'gone' ? undefined : { url: `${id}.png` }),
      themes: () => [{ _id: 'F', name: 'Default-1', uiVersion: 'new' as const }],
      gameTypes: () => [],
      themesLoaded: async () => {},
    },
    operations: {
      getUserRoles: async () => ({ roles, isScoped: false }),
      getGroupForUser: async () => group,
      getGroupForHost: async () => 'H',
      getTheme: async () => ({ _id: 'T', name: 'Own' }),
      validateActiveTeam: async () => true,
      getPublicSettingsKey: async (): Promise<unknown> => undefined,
      checkIconAlreadyPresent: async () => false as const,
      ...changes,
    },
    uploadIcon: async () => '',
    insertIcon: async () => '',
  } satisfies Surroundings;
  provideSurroundings(surroundings);
  return surroundings;
}

beforeEach(() => i18n.setLanguage('en'));
afterEach(() => provideSurroundings(undefined));

test('a person is sent on from an entry page alone', async () => {
  const elsewhere = client('adminSettings', ['admin']);
  await TrovelUtilsNew.redirectLoggedInUser();
  expect(elsewhere.go).not.toHaveBeenCalled();
  const entry = client('login', ['admin']);
  await TrovelUtilsNew.redirectLoggedInUser();
  expect(entry.go).toHaveBeenCalledWith('adminMain', undefined);
});

test('a game leader of one group gets to its dashboard in both interfaces', async () => {
  const getUserRoles = async () => ({ roles: ['gameleader'], isScoped: true });
  for (const utils of [TrovelUtils, TrovelUtilsNew]) {
    const { go } = client('login', [], { getUserRoles });
    await utils.redirectLoggedInUser();
    expect(go).toHaveBeenCalledWith('gameleaderDashboard', { _id: 'H' });
  }
});

test('players of a group whose theme is gone go on with the fallback theme', async () => {
  const { go } = client('login', ['group'], { getTheme: async () => undefined });
  await TrovelUtilsNew.redirectLoggedInUser();
  expect(go).toHaveBeenCalledWith('disclaimer_new', undefined);
});

test('a phone forgets a team that no longer plays', async () => {
  const around = client('login', ['group'], { validateActiveTeam: async () => false });
  around.activeTeam = 'team';
  await TrovelUtilsNew.redirectGroup(group);
  expect(around.go).toHaveBeenCalledWith('teamSelection', undefined);
  expect(around.activeTeam).toBeUndefined();
});

test('a team that plays stays on its page unless its start page is asked for', async () => {
  const around = client('play.inbox', ['group']);
  around.activeTeam = 'team';
  await TrovelUtilsNew.redirectGroup(group);
  expect(around.go).not.toHaveBeenCalled();
  await TrovelUtilsNew.redirectGroup(group, 'play.home_new');
  expect(around.go).toHaveBeenCalledWith('play.home', { _id: 'G' });
});

test('the older interface asks for the disclaimer before it looks at the team', async () => {
  const around = client('login', ['group']);
  around.activeTeam = 'team';
  await TrovelUtils.redirectGroup('G', 'play.home');
  expect(around.go).toHaveBeenCalledWith('play.disclaimer', undefined);
  expect(around.activeTeam).toBe('team');
});

test('a login whose roles can’t be asked for stays where it is', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { go } = client('login', [], { getUserRoles: () => Promise.reject(new Error('refused')) });
  await TrovelUtilsNew.redirectLoggedInUser();
  expect(go).not.toHaveBeenCalled();
  warn.mockRestore();
});

test('the interface speaks the language of whoever is logged in', async () => {
  const around = client('login', ['group']);
  await TrovelUtils.setDefaultLanguage();
  expect(i18n.getLanguage()).toBe('en');
  around.activeTeam = 'team';
  await TrovelUtils.setDefaultLanguage();
  expect(i18n.getLanguage()).toBe('nl');
  client('adminMain', ['admin']);
  await TrovelUtils.setDefaultLanguage();
  expect(i18n.getLanguage()).toBe('de');
  client('adminMain', ['admin']).adminLanguage = 'nl';
  await TrovelUtils.setDefaultLanguage();
  expect(i18n.getLanguage()).toBe('nl');
});

test('a notice waits, knows its kind and carries what its content reads', () => {
  vi.useFakeTimers();
  const { notify } = client('play.home_new', ['group']);
  TrovelUtils.sAlertTimeout('Later', 200, 'alert', 'open-inbox', 'E');
  TrovelUtils.sAlertTimeout('Own options', 100, 'error', 'open-inbox', 'E', { timeout: 2000 });
  vi.advanceTimersByTime(99);
  expect(notify).not.toHaveBeenCalled();
  vi.advanceTimersByTime(101);
  expect(notify.mock.calls.flat()).toEqual([
    { kind: 'error', message: 'Own options', options: { timeout: 2000 } },
    { kind: 'info', message: 'Later', options: { link: 'open-inbox', linkId: 'E' } },
  ]);
  vi.useRealTimers();
});

test.each([
  [undefined, ''],
  [{ groupIconId: 'own', game: {} }, ''],
  [{ groupIconId: 'own', game: { gameIconId: 'gone' } }, ''],
  [{ game: { gameIconId: 'place', genericProperties: { gameTypeIconId: 'type' } } }, 'place.png'],
  [{ groupIconId: 'own', game: { genericProperties: { gameTypeIconId: 'type' } } }, ['own.png', 'type.png']],
])('the logo of %j is %j', (of, logo) => {
  client('play.home_new', ['group']);
  expect(TrovelUtilsNew.retrieveCorrectLogoUrl(of)).toEqual(logo);
});

test('the edition is asked for once, by the address of the page', async () => {
  const kept = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  });
  vi.stubGlobal('location', { host: 'a.example', origin: 'https://a.example' });
  const getPublicSettingsKey = vi.fn(async ({ key }: { key: string }) => (key === 'app' ? 'edition' : ''));
  client('login', [], { getPublicSettingsKey });
  expect(await TrovelUtilsNew.getCustomAppKey('app')).toBe('edition');
  expect(await TrovelUtilsNew.getCustomAppKey('app')).toBe('edition');
  await expect(TrovelUtilsNew.getCustomAppKey('appName')).rejects.toThrow('appName');
  expect(getPublicSettingsKey.mock.calls.flat()).toEqual([
    { key: 'app', searchDomain: { host: 'a.example', origin: 'https://a.example' } },
    { key: 'appName', customApp: 'edition' },
  ]);
  vi.unstubAllGlobals();
});
