/*
 * Plays a row of logins against a scripted server and checks what followLogins leaves behind after
 * each. One client goes through a login at acme, one at bolt, a return to acme, a role taken and
 * given back, and a logout. The steps build on each other: they share the client's state, globals
 * and the line to the server, so their order matters.
 */
import { expect, test, vi } from 'vitest';
import { globals } from '#core/globals.ts';
import { ScriptedServer, settled } from '#platform/client/scripted-server.ts';
import { gameCount, selectedAdminGroup, userSettings } from '#ui/client-state.ts';
import { redirectLoggedInUser } from '#ui/login-redirect.ts';
import { followLogins } from './login-hooks.ts';

vi.mock('#ui/login-redirect.ts', () => ({ redirectLoggedInUser: vi.fn(async () => {}) }));
// With no name, isOpenedWithCode is false before it reads the query, so nothing holds the redirect
// back.
vi.mock('#ui/navigation.ts', () => ({ currentPage: () => ({}) }));

/**
 * The empty list of bolt makes fetchSettings return early, so its features and settings would not
 * be stored either.
 */
const settings: Record<string, unknown> = {
  acme: { public: { available_languages: ['nl', 'fr'], features: ['tts'] } },
  bolt: { public: { available_languages: [] } },
};

test("a customer's languages and settings last as long as the login of its people", async () => {
  const server = new ScriptedServer();
  const client = server.client();
  followLogins(client);
  // Read before the first login, because forgetCustomer must bring back this very value.
  const ofDeployment = globals.AVAILABLE_LANGUAGES;
  const state = () => [globals.AVAILABLE_LANGUAGES, client.state.get(userSettings), client.state.get(gameCount)];

  const answered = new Set<string>();
  const signIn = async (_id: string, group: string) => {
    // Awaited only after the answers below are said; awaited here, it would wait for an answer
    // that the test has yet to give.
    const login = client.loginWithPassword(_id, 'secret');
    await settled();
    const { line } = server;
    const value = { userId: _id, token: _id, expires: new Date(0) };
    line.say({ kind: 'user', userId: _id }, { kind: 'answer', id: line.last('login').id, value });
    const document = { _id, group, roles: [{ role: 'admin' }] };
    line.say({ kind: 'result', query: _id, collection: 'users', documents: [{ version: 1, document }] });
    await login;
    await settled();
    for (const { id, operation, args } of line.heard('call').filter(call => !answered.has(call.id))) {
      answered.add(id);
      const answer = operation === 'gameCount' ? { gameCount: 7 } : settings[String(args[0])];
      line.say({ kind: 'answer', id, value: answer });
    }
    await settled();
  };

  await signIn('ann', 'acme');
  expect(state()).toEqual([['nl', 'fr'], { available_languages: ['nl', 'fr'], features: ['tts'] }, { gameCount: 7 }]);
  client.state.set(selectedAdminGroup, 'other');

  // Another person signs in on the same page, without a logout between them.
  await signIn('bob', 'bolt');
  // The new userId differs from the one whose settings are held, so forgetCustomer runs first. It
  // leaves the count alone.
  expect(state()).toEqual([ofDeployment, undefined, { gameCount: 7 }]);
  expect(client.state.get(selectedAdminGroup)).toBeUndefined();

  await signIn('ann', 'acme');
  // The staff take the only role, and give it back: the page goes on by itself.
  const change = (version: number, roles: object[]) => {
    const document = { _id: 'ann', group: 'acme', roles };
    server.line.say({ kind: 'result', query: 'ann', collection: 'users', documents: [{ version, document }] });
  };
  // The logins above have called the redirect already; from here only the role changes count.
  vi.mocked(redirectLoggedInUser).mockClear();
  change(2, []);
  await settled();
  expect(redirectLoggedInUser).not.toHaveBeenCalled();
  // The roles before are an empty list, not undefined, and that is what tells a role given back
  // from a user who has just arrived.
  change(3, [{ role: 'admin' }]);
  await settled();
  expect(redirectLoggedInUser).toHaveBeenCalledOnce();
  client.logout();
  expect(state()).toEqual([ofDeployment, undefined, undefined]);
});
