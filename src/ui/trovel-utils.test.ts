import { beforeEach, expect, test, vi } from 'vitest';
import { i18n } from '#core/i18n/i18n.ts';
import { type PlayerState, startPage } from '#core/start-page.ts';
import { asTyped } from '#core/typed-text.ts';
import { provideLive } from '#platform/shared/collection.ts';
import { Failure } from '#platform/shared/failures.ts';
import { activeTeam } from './client-state.ts';
import type { PlayersGroup } from './login-redirect.ts';
import { notices } from './notices.ts';
import { TrovelUtils } from './trovel-utils.ts';
import { TrovelUtilsNew } from './trovel-utils-new.ts';

/**
 * Its theme 'T' is what `getTheme` is asked for, and its first language, 'nl', is what the
 * language test expects.
 */
const group: PlayersGroup = {
  _id: 'G',
  groupLanguages: ['nl', 'en'],
  game: { genericProperties: { gameTypeTheme: 'T' } },
};

/**
 * A player of a group with a new theme, no accepted disclaimer and no team. `state` replaces whole
 * fields: `theme: {}` leaves no `uiVersion`, and the older pages are expected.
 */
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

// The rows pin the order of the checks for new themes: a team that plays goes home even without an
// accepted disclaimer, and a team that is gone leads to the onboarding. Several roles at once,
// none, or 'api' have no start page.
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
  // Name and group are joined to one text, such as 'play.home G'; without a group the name stands
  // alone, and a missing start page stays undefined.
  const start = startPage(visitor);
  expect(start && [start.name, start.parameters?._id].filter(Boolean).join(' ')).toBe(page);
});

/**
 * The name of the open route. A test may change it while a question is under way, as if somebody
 * had followed a link.
 */
let page: string | undefined;
let user: { group?: string; adminLanguage?: string } | undefined;
const state = new Map<unknown, unknown>();
/**
 * The server's operations by name; the mocked `remote` looks here at each call, so answers can
 * change between tests.
 */
const answers: Record<string, (...args: never[]) => unknown> = {};
/**
 * Takes the place of the router's `navigate`: it records the page and its parameters and leaves
 * `page` as it is.
 */
const go = vi.fn();

// Vitest lifts these mocks above the imports, so the factories touch the variables of this module
// only inside functions that run later.
vi.mock('#platform/client/page.ts', () => ({
  pageClient: () => ({ settings: { DEFAULT_LANG: 'de' }, user, subscribe: () => ({ ready: true }) }),
  pageRouter: () => ({ current: { name: page, params: {} }, navigate: go }),
  clientState: {
    get: (key: unknown) => state.get(key),
    set: (key: unknown, value: unknown) => void state.set(key, value),
  },
}));
// The call is async, so an answer that is a plain value arrives as a promise, and an operation
// without an answer gives undefined.
vi.mock('#platform/client/remote.ts', () => ({
  remote:
    (name: string) =>
    async (...args: never[]) =>
      answers[name]?.(...args),
}));

/**
 * One team is known, 'team', and every icon but 'gone'. The `false` of an unknown record becomes
 * undefined in `findOne`.
 */
const records: Record<string, (id: string) => unknown> = {
  Teams: id => id === 'team' && { _id: id, teamLanguage: 'fr' },
  Icons: id => id !== 'gone' && { _id: id, url: `${id}.png` },
};
// The only theme in the replica is 'Default-1' with the new interface; the other collections list
// nothing.
provideLive(({ name }) => ({
  find: () => (name === 'Themes' ? [{ _id: 'F', name: 'Default-1', uiVersion: 'new' }] : []) as never[],
  count: () => 0,
  findOne: which => ((which && records[name]?.(String(which))) || undefined) as never,
}));

/** Somebody with these roles looks at this page, and the server answers as told. */
function visit(route: string, roles: string[], changes: typeof answers = {}): void {
  page = route;
  user = undefined;
  state.clear();
  go.mockClear();
  // The five usual answers are set afresh and `changes` then win over them, so what one test
  // changed among them doesn't reach the next.
  Object.assign(answers, {
    getUserRoles: () => ({ roles, isScoped: false }),
    getGroupForUser: () => group,
    getGroupForHost: () => 'H',
    getTheme: () => ({ _id: 'T', name: 'Own' }),
    validateActiveTeam: () => true,
    ...changes,
  });
}

// The language is shared by the tests, and some of them change it.
beforeEach(() => i18n.setLanguage('en'));

test('a person is sent on from an entry page alone', async () => {
  visit('adminSettings', ['admin']);
  await TrovelUtilsNew.redirectLoggedInUser();
  expect(go).not.toHaveBeenCalled();
  visit('login', ['admin']);
  await TrovelUtilsNew.redirectLoggedInUser();
  expect(go).toHaveBeenCalledWith('adminMain', undefined);
});

test('whoever opens a link while the server is asked for the start page stays on that link’s page', async () => {
  // The route changes before the answer is given, so the redirect has to look at the page again
  // after waiting, not only before.
  const getUserRoles = () => {
    page = 'PasswordResetWithToken';
    return { roles: ['admin'], isScoped: false };
  };
  visit('home', [], { getUserRoles });
  await TrovelUtilsNew.redirectLoggedInUser();
  expect(go).not.toHaveBeenCalled();
});

test('a game leader of one group gets to its dashboard in both interfaces', async () => {
  const getUserRoles = () => ({ roles: ['gameleader'], isScoped: true });
  // The scoped role makes the host's group count: 'H' comes from `getGroupForHost`, and no choice
  // of a group is offered.
  for (const utils of [TrovelUtils, TrovelUtilsNew]) {
    visit('login', [], { getUserRoles });
    await utils.redirectLoggedInUser();
    expect(go).toHaveBeenCalledWith('gameleaderDashboard', { _id: 'H' });
  }
});

test('players of a group whose theme is gone go on with the fallback theme', async () => {
  // The expected page ends in '_new' because 'Default-1' has the new interface; a theme without
  // `uiVersion` would lead to 'play.disclaimer'.
  visit('login', ['group'], { getTheme: () => undefined });
  await TrovelUtilsNew.redirectLoggedInUser();
  expect(go).toHaveBeenCalledWith('disclaimer_new', undefined);
});

test('a phone forgets a team that no longer plays, but none because the server fails', async () => {
  const fail = () => Promise.reject(new Failure(500, 'Internal server error'));
  // A failing server says nothing about the team, so it is kept and the player goes home. Only a
  // clear `false` removes it. The theme 'Own' has no `uiVersion`, hence the older page names
  // although 'play.home_new' is asked for.
  for (const [validateActiveTeam, page, kept] of [
    [fail, 'play.home', 'team'],
    [() => false, 'teamSelection', undefined],
  ] as const) {
    visit('login', ['group'], { validateActiveTeam });
    state.set(activeTeam, 'team');
    await TrovelUtilsNew.redirectGroup(group, 'play.home_new');
    expect(go.mock.lastCall?.[0]).toBe(page);
    expect(state.get(activeTeam)).toBe(kept);
  }
});

test('a late answer about a team that is gone leaves the phone the team that it has joined meanwhile', async () => {
  // The phone joins 'new' while the server is still asked about 'old'. The answer `false` is about
  // 'old' and must neither clear the newer team nor send anybody away.
  const validateActiveTeam = (team: string) => {
    state.set(activeTeam, 'new');
    return team === 'new';
  };
  visit('play.home', ['group'], { validateActiveTeam });
  state.set(activeTeam, 'old');
  await TrovelUtilsNew.redirectGroup(group);
  expect(state.get(activeTeam)).toBe('new');
  expect(go).not.toHaveBeenCalled();
});

test('a team that plays stays on its page unless its start page is asked for', async () => {
  visit('play.inbox', ['group']);
  state.set(activeTeam, 'team');
  await TrovelUtilsNew.redirectGroup(group);
  expect(go).not.toHaveBeenCalled();
  // The forced route makes the difference: the same team on the same page is now sent to its home.
  await TrovelUtilsNew.redirectGroup(group, 'play.home_new');
  expect(go).toHaveBeenCalledWith('play.home', { _id: 'G' });
});

test('the older interface asks for the disclaimer before it looks at the team', async () => {
  visit('login', ['group']);
  state.set(activeTeam, 'team');
  // The older object takes the group's id where the newer one takes the group itself.
  await TrovelUtils.redirectGroup('G', 'play.home');
  expect(go).toHaveBeenCalledWith('play.disclaimer', undefined);
  expect(state.get(activeTeam)).toBe('team');
});

test('a login whose roles can’t be asked for stays where it is', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The awaited call must not reject either: an error that escaped it would fail the test.
  visit('login', [], { getUserRoles: () => Promise.reject(new Error('refused')) });
  await TrovelUtilsNew.redirectLoggedInUser();
  expect(go).not.toHaveBeenCalled();
  warn.mockRestore();
});

test('the interface speaks the language of whoever is logged in', async () => {
  visit('login', ['group']);
  await TrovelUtils.setDefaultLanguage();
  expect(i18n.getLanguage()).toBe('en');
  // The team speaks 'fr', which isn't among the group's languages 'nl' and 'en'; the expected
  // language is 'nl', the first of them. Without a team the language was left at 'en'.
  state.set(activeTeam, 'team');
  await TrovelUtils.setDefaultLanguage();
  expect(i18n.getLanguage()).toBe('nl');
  visit('adminMain', ['admin']);
  await TrovelUtils.setDefaultLanguage();
  expect(i18n.getLanguage()).toBe('de');
  // Set after `visit`, which clears the user. Before, the staff got 'de' from the settings; their
  // own language goes ahead of that.
  user = { adminLanguage: 'nl' };
  await TrovelUtils.setDefaultLanguage();
  expect(i18n.getLanguage()).toBe('nl');
});

test('a notice waits, knows its kind and carries what its content reads', () => {
  vi.useFakeTimers();
  TrovelUtils.sAlertTimeout(asTyped('Later'), 200, 'alert', 'open-inbox', 'E');
  // Added second but due first: nothing shows at 99 milliseconds, and at 200 both do, in the order
  // of their delays.
  TrovelUtils.sAlertTimeout(asTyped('Own options'), 100, 'error', 'open-inbox', 'E', { timeout: 2000 });
  vi.advanceTimersByTime(99);
  expect(notices).toHaveLength(0);
  vi.advanceTimersByTime(101);
  // The kind 'alert' isn't one of the notices' own and arrives as 'info'.
  expect(notices).toMatchObject([
    { kind: 'error', message: 'Own options', options: { timeout: 2000 } },
    { kind: 'info', message: 'Later', options: { link: 'open-inbox', linkId: 'E' } },
  ]);
  vi.useRealTimers();
});

// The game's icon is used alone if it is there. Otherwise the group's and the game type's icons
// make a pair, which needs both: a group's icon by itself gives no logo.
test.each([
  [undefined, ''],
  [{ groupIconId: 'own', game: {} }, ''],
  [{ groupIconId: 'own', game: { gameIconId: 'gone' } }, ''],
  [{ game: { gameIconId: 'place', genericProperties: { gameTypeIconId: 'type' } } }, 'place.png'],
  [{ groupIconId: 'own', game: { genericProperties: { gameTypeIconId: 'type' } } }, ['own.png', 'type.png']],
])('the logo of %j is %j', (of, logo) => {
  expect(TrovelUtilsNew.retrieveCorrectLogoUrl(of)).toEqual(logo);
});

test('the edition is asked for once, by the address of the page', async () => {
  // Stands in for the browser's storage, with null for a missing key as there.
  const kept = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  });
  vi.stubGlobal('location', { host: 'a.example', origin: 'https://a.example' });
  const getPublicSettingsKey = vi.fn(({ key }: { key: string }) => (key === 'app' ? 'edition' : ''));
  visit('login', [], { getPublicSettingsKey });
  expect(await TrovelUtilsNew.getCustomAppKey('app')).toBe('edition');
  expect(await TrovelUtilsNew.getCustomAppKey('app')).toBe('edition');
  await expect(TrovelUtilsNew.getCustomAppKey('appName')).rejects.toThrow('appName');
  // Three questions make two calls, as the second 'app' is answered from what was kept. The
  // question for 'appName' then names the kept edition instead of the address.
  expect(getPublicSettingsKey.mock.calls.flat()).toEqual([
    { key: 'app', searchDomain: { host: 'a.example', origin: 'https://a.example' } },
    { key: 'appName', customApp: 'edition' },
  ]);
  vi.unstubAllGlobals();
});
