/*
 * Drives sign-in, password changes, mailed links and the login cookie against a running test
 * server, partly through clients and partly by calling server.accounts directly. The large suite
 * repeats for each store, and its tests share one server with the accounts annesId and bensId.
 * They therefore depend on each other's order and leavings: a test that changes a shared password
 * or name puts it back for those that follow. The operations, login method, stream and hook
 * registered at the top serve as probes for who the server takes a connection to be. The last test
 * starts two servers on one Postgres database instead.
 */
import { scryptSync } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { z } from 'zod';
import type { Client } from '#platform/client/client.ts';
import { createNodeClient } from '#platform/client/client-node.ts';
import { keepLoginCookie } from '#platform/client/cookie.ts';
import { memoryStorage, type WebStorage } from '#platform/client/storage.ts';
import {
  changePassword,
  lookAtAddressLink,
  openedAccountLink,
  proveAddress,
  requestPasswordReset,
} from '#platform/shared/accounts.ts';
import { text } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { type Collection, collectionNamed } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { Failure } from '#platform/shared/failures.ts';
import { answers, type Call, serverOperation } from '#platform/shared/operation.ts';
import { loginCookiePath } from '#platform/shared/protocol.ts';
import { Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import { postgresProgram } from '#tests/support/postgres.ts';
import { freshDatabase, stores } from '#tests/support/stores.ts';
import { jobKinds } from '../job-kinds.ts';
import { silenceLog } from '../log.ts';
import { keptMails } from '../mail.ts';
import type { Server } from '../server.ts';
import { DatabaseAway } from '../store/driver.ts';
import { openPostgres } from '../store/driver-postgres.ts';
import { stream } from '../streams.ts';
import { testServer } from '../testing.ts';
import { userOfRequest } from './cookie.ts';
import { loginMethod, onLogin } from './login-methods.ts';
import { sendVerification } from './mailed-links.ts';
import { hashPassword, setPassword } from './passwords.ts';
import { createAccount, createLoginToken } from './records.ts';

const whoAmI = serverOperation('test whoAmI', [], answers<string | null>());
/**
 * A mock, so that a test can also count how often the server ran the call, and not just see the
 * answer.
 */
const asked = vi.fn(({ userId }: Call) => userId);
whoAmI.serve(asked);

/**
 * The limit lies above the 1,200,000 characters of the longest message below, so a refusal there
 * comes from the connection and not from this argument check.
 */
const lengthOf = serverOperation('test lengthOf', [text(0, 2_000_000)], answers<number>());
lengthOf.serve((_call, words) => words.length);

// The handler returns an id, for which login() starts a new login. Badge 8 fits the schema and
// fails in here, with 403.
loginMethod('test badge', z.object({ badge: z.number() }), async ({ badge }) => {
  if (badge !== 7) throw new Failure(403, 'Unknown badge');
  return 'annesId';
});
const bells = stream('test bells of anne', user => user?._id === 'annesId');
/**
 * A test puts an id in here to have the hook refuse that account, and must take it out again,
 * since the hook runs at every login, resumed ones included.
 */
const refused = new Set<string>();
onLogin(({ user }) => {
  if (refused.has(user._id)) throw new Failure(403, 'Not today');
});

/**
 * Call it within a running test: onTestFinished has nothing to attach to elsewhere. Two clients
 * given the same storage share one login, like two tabs of a browser.
 */
function connect({ url }: Server, storage?: WebStorage): Client {
  const client = createNodeClient({ url, storage });
  onTestFinished(() => client.close());
  return client;
}
/**
 * The server ends a login on its own time, so the client's state is polled rather than read once.
 */
const signedOut = (client: Client) => eventually(() => expect(client.userId).toBeNull());

describe.each(stores)('on $store', ({ open }) => {
  let server: Server;
  beforeAll(async () => {
    silenceLog();
    server = await testServer({ driver: await open() });
    await server.run(async () => {
      // The capitals and the unproved state matter: later tests sign in with another spelling,
      // expect mails to go to this one, and see a reset turn verified to true.
      const emails = [{ address: 'Anne@Example.com', verified: false }];
      await createAccount(
        { _id: 'annesId', username: 'Anne', emails, roles: [{ role: 'admin' }] },
        { password: 'Secret1' },
      );
      await createAccount({ _id: 'bensId', username: 'ben' }, { password: 'Secret2' });
    });
  });
  afterAll(() => server.close());

  const signIn = async (method: string, args: unknown): Promise<Client> => {
    const client = connect(server);
    await client.login(method, args);
    return client;
  };

  test.each([
    ['password', { user: 'anne', password: 'Secret1' }],
    ['password', { user: 'ANNE@example.COM ', password: 'Secret1' }],
    ['test badge', { badge: 7 }],
  ])('%s %j signs in, and shows the own account without anything secret', async (method, args) => {
    const client = await signIn(method, args);
    expect(client.user).toMatchObject({ _id: 'annesId', username: 'Anne', roles: [{ role: 'admin' }] });
    expect(await client.call(whoAmI)).toBe('annesId');
    // Searching the JSON text covers field names and values alike. It would also catch the
    // password itself, as "Secret1" matches without regard to case.
    expect(JSON.stringify([client.user, await server.run(() => Users.find({}))])).not.toMatch(
      /secret|hash|salt|token/i,
    );
  });

  // The rows fail at different stages: an empty password or an object as the name at the schema, a
  // wrong password in the handler, an unknown method before either.
  test.each([
    ['password', { user: 'anne', password: 'secret1' }],
    ['password', { user: 'anne', password: '' }],
    ['password', { user: 'anne', password: 'Secret2' }],
    ['password', { user: 'nobody', password: 'Secret1' }],
    ['password', { user: { in: ['anne'] }, password: 'Secret1' }],
    ['password', 'anne'],
    ['test badge', { badge: 8 }],
    ['token', { token: 'annesId' }],
    ['verifyEmail', { token: 'login ticket' }],
    ['resetPassword', { token: 'login ticket', password: 'Secret9' }],
    ['no such method', {}],
  ])('%s %j is refused', async (method, args) => {
    // A real ticket, but one made for signing in. The rows for verifyEmail and resetPassword send
    // it to show that a ticket of one kind doesn't pass as another.
    const token = await server.run(() => createLoginToken('annesId'));
    // Replacing within the JSON text reaches the placeholder wherever it stands in the arguments;
    // rows without it pass unchanged.
    const sent = JSON.parse(JSON.stringify(args).replace('login ticket', token));
    await expect(signIn(method, sent)).rejects.toThrow(Failure);
  });

  test('a login outlives the page and the connection, on every server, until its logout', async () => {
    const storage = memoryStorage();
    const first = connect(server, storage);
    await first.login('password', { user: 'ben', password: 'Secret2' });
    const { token } = JSON.parse(storage.getItem('login') ?? '');
    // No login call here: the client finds the token in the shared storage and resumes by itself.
    const second = connect(server, storage);
    await eventually(() => expect(second.user?.username).toBe('ben'));
    expect(await second.call(whoAmI)).toBe('bensId');
    // The method answers with the login that the token already has instead of starting another, so
    // the logout below ends this one too.
    expect((await signIn('token', { token })).userId).toBe('bensId');

    // A refusing hook leaves the page signed out but doesn't end the login. Once the id is out of
    // the set, the same token is good again.
    refused.add('bensId');
    await signedOut(await reload(token));
    refused.delete('bensId');
    expect(await (await reload(token)).call(whoAmI)).toBe('bensId');

    // Both clients hold the same login, so the second is signed out without having asked for it.
    first.logout();
    await signedOut(second);
    expect(await second.call(whoAmI)).toBeNull();
    await signedOut(await reload(token));
    await expect(signIn('token', { token })).rejects.toThrow('expired');
  });

  test('while the database is away nobody is signed in or out, and what follows runs as nobody else', async () => {
    const { loginToken = '' } = await signIn('password', { user: 'ben', password: 'Secret2' });
    const away = new DatabaseAway(new Error('gone'));
    // The count starts anew here, for the check at the end of the test.
    asked.mockClear();
    // Fails the first attempt alone; the next reaches the real method. An error that is no Failure
    // says nothing about the token, so the page has to try again instead of counting as signed
    // out.
    vi.spyOn(server.accounts, 'resume').mockRejectedValueOnce(away);
    const page = await reload(loginToken);
    expect(await page.call(whoAmI)).toBe('bensId');
    vi.spyOn(server.accounts, 'logout').mockRejectedValueOnce(away);
    // The logout fails on the server, yet the call after it must already run as nobody.
    page.logout();
    expect(await page.call(whoAmI)).toBeNull();
    // Two calls, two runs: neither was first run under the wrong user and then repeated.
    expect(asked).toHaveBeenCalledTimes(2);
  });

  test('events reach a listener while the one who may hear them is signed in', async () => {
    const client = await signIn('test badge', { badge: 7 });
    const heard: unknown[] = [];
    client.stream('test bells of anne').on('noon', told => heard.push(told));
    // The first call waits until the server has dealt with what the client sent before, such as a
    // logout. The second gives an event time to arrive ahead of its answer, without which an empty
    // list would prove little.
    const ring = async (hour: number) => {
      await client.call(whoAmI);
      await server.run(() => bells.emit('noon', hour));
      await client.call(whoAmI);
    };
    // The listener takes effect at a moment the test can't see, so it rings until one event comes
    // through. Several may arrive, hence toContain, and the emptying of the list afterwards.
    await eventually(async () => {
      await ring(1);
      expect(heard).toContain(1);
    });
    heard.length = 0;
    client.logout();
    await ring(2);
    expect(heard).toEqual([]);
    // The listener was added once, before the logout, and has to work again after the new login
    // without being added anew.
    await client.login('test badge', { badge: 7 });
    await eventually(async () => {
      await ring(3);
      expect(heard).toContain(3);
    });
  });

  test('a long message is taken from who is signed in alone, also when the login is still being resumed', async () => {
    const words = 'x'.repeat(300_000);
    // Nobody is signed in on this connection, and the message costs it the connection rather than
    // getting an error as its answer.
    await expect(connect(server).call(lengthOf, words)).rejects.toThrow('connection was lost');
    const { loginToken = '' } = await signIn('password', { user: 'ben', password: 'Secret2' });
    const page = await reload(loginToken);
    // Both calls leave at once, while the token may still be on its way through resume. The long
    // one must wait for that outcome instead of being judged as a stranger's.
    expect(await Promise.all([page.call(lengthOf, words), page.call(lengthOf, 'short')])).toEqual([300_000, 5]);
    // Being signed in raises the limit but doesn't lift it: four times 300,000 characters are too
    // many here as well.
    await expect(page.call(lengthOf, words.repeat(4))).rejects.toThrow('connection was lost');
  });

  /** A page that kept this token from an earlier login. */
  async function reload(token: string): Promise<Client> {
    const storage = memoryStorage();
    // The same key and shape that the client writes itself. The user's id is fixed, so pass tokens
    // of Ben's logins.
    storage.setItem('login', JSON.stringify({ userId: 'bensId', token }));
    return connect(server, storage);
  }

  test('a new password needs the old one and ends all other logins', async () => {
    const phone = await signIn('password', { user: 'ben', password: 'Secret2' });
    const desk = await signIn('password', { user: 'ben', password: 'Secret2' });
    await expect(phone.call(changePassword, 'wrong', 'Secret3')).rejects.toThrow('incorrect');
    // The old password is right in each call, so the 400 is about the new one. Nothing is stored,
    // and Secret2 stays valid for the steps below.
    for (const weak of ['aaaaaa', '        ', 'secret3', 'Se3']) {
      await expect(phone.call(changePassword, 'Secret2', weak)).rejects.toThrow('400');
    }
    await expect(connect(server).call(changePassword, 'Secret2', 'Secret3')).rejects.toThrow('403');
    // The login that asks for the change is handed on as the one to spare; the desk's login, made
    // with the same password, ends.
    await phone.call(changePassword, 'Secret2', 'Secret3');
    await signedOut(desk);
    expect(await phone.call(whoAmI)).toBe('bensId');
    await expect(signIn('password', { user: 'ben', password: 'Secret2' })).rejects.toThrow('Incorrect');
    // The blanks at the ends of a new password count; those of a password that was stored without them don't.
    await phone.call(changePassword, 'Secret3 ', ' Secret4');
    await expect(signIn('password', { user: 'ben', password: 'Secret4' })).rejects.toThrow('Incorrect');
    // Later tests sign Ben in with Secret2 again.
    await phone.call(changePassword, ' Secret4', 'Secret2');
  });

  test('who signs in or changes the password by the old one while its owner changes it is out afterwards', async () => {
    const eva = await server.run(() => createAccount({ username: 'eva', emails: [] }, { password: 'Secret1' }));
    const owner = await signIn('password', { user: 'eva', password: 'Secret1' });
    const thief = await signIn('password', { user: 'eva', password: 'Secret1' });
    // A second way in that needs no password. It has to close with the change as well.
    const ticket = await server.run(() => createLoginToken(eva));
    const tokens: string[] = [];
    // A thief signs in again and again until that is refused.
    const signInAgain = async (method: string, args: unknown) => {
      // The bound keeps the loop finite if the refusal never comes.
      for (let i = 0; i < 200; i++) {
        const login = await server.accounts.login(method, args, '6.6.6.6').catch(() => undefined);
        if (!login) return;
        // Each token is kept, also those granted while the change was under way, because these are
        // the ones that could slip through.
        tokens.push(login.token);
        await sleep(5);
      }
    };
    const thieves = [
      signInAgain('password', { user: 'eva', password: 'Secret1' }),
      signInAgain('token', { token: ticket }),
    ];
    // Both know the old password and may pass its check at the same time, but the change that
    // comes second finds the checked password replaced. Either may win, so the outcomes are
    // compared sorted.
    const changes = await Promise.allSettled([
      owner.call(changePassword, 'Secret1', 'Secret2'),
      thief.call(changePassword, 'Secret1', 'Secret3'),
    ]);
    expect(changes.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
    await Promise.all(thieves);
    // Without some successful logins before the change, the empty list below would prove nothing.
    expect(tokens.length).toBeGreaterThan(2);
    // resume gives undefined for a login that has ended, so whatever is left after the filter is a
    // login that outlived the change.
    const held = await Promise.all(tokens.map(token => server.accounts.resume(token, '6.6.6.6')));
    expect(held.filter(Boolean)).toEqual([]);
  });

  test('guesses from many networks lock an account for those alone', async () => {
    // The digest of a password that is checked in no time.
    const cost = { N: 4, r: 8, p: 1 };
    const hash = scryptSync('Secret7', 'salt', 32, cost).toString('base64url');
    const dora = await server.run(() => createAccount({ username: 'dora', emails: [] }));
    await server.transaction(() => setPassword(dora, { salt: 'salt', hash, cost }));
    // Made with a code instead of a password, which exempts the account from the lock that dora
    // gets.
    await server.run(() => createAccount({ username: 'group' }, { code: 'Secret7' }));
    // Turns each outcome into a value to compare: 'in', or the code of the Failure, such as 429.
    const login = (password: string, address: string, user = 'dora') =>
      server.accounts.login('password', { user, password }, address).then(
        () => 'in',
        ({ code }) => code,
      );
    // This success makes the network known for dora, which is what keeps it open during the
    // guesses that follow.
    expect(await login('Secret7', '1.1.1.1')).toBe('in');
    for (let i = 0; i < 120; i++) await login('guess', `2.2.2.${i % 6}`);
    // The owner mistypes as well, on the way in another network.
    for (let i = 0; i < 4; i++) await login('guess', '3.3.3.3');
    const outcomes = [];
    for (const address of ['1.1.1.1', '3.3.3.3', '2.2.2.1']) outcomes.push(await login('Secret7', address));
    // All three send the right password. The first network is known, the second has only four
    // mistakes against it, and the third took part in the guessing.
    expect(outcomes).toEqual(['in', 'in', 429]);
    // A code that the server drew is too long to be guessed, and hundreds sign in with it from everywhere.
    for (let i = 0; i < 120; i++) await login('guess', `2.2.2.${i % 6}`, 'group');
    expect([await login('Secret7', '2.2.2.1', 'group'), await login('Secret7', '3.3.3.3', 'group')]).toEqual([
      'in',
      'in',
    ]);
  });

  test('whoever has many passwords checked keeps nobody of another network waiting', async () => {
    const login = (address: string) =>
      server.accounts.login('password', { user: 'ben', password: 'Secret2' }, address).then(() => address);
    // Addresses in the order in which their logins finish.
    const over: string[] = [];
    // A customer of IPv6 often has thousands of networks.
    const flood = Array.from({ length: 12 }, (_, i) => login(`2001:4860:1:${i}::1`).then(from => over.push(from)));
    over.push(await login('7.7.7.7'));
    expect(over.length).toBeLessThan(5);
    // Waits for the rest, so that their password checks don't slow down the next test.
    await Promise.all(flood);
  });

  test('a removed account takes its logins along, and its name is free again', async () => {
    const make = () => server.run(() => createAccount({ username: 'Guest' }, { code: 'Secret4' }));
    const userId = await make();
    await expect(make()).rejects.toThrow('Username already exists');
    const client = await signIn('password', { user: 'guest', password: 'Secret4' });
    // Nobody calls logout: removing the account is what must end its login and tell the
    // connection.
    await server.run(() => Users.remove(userId));
    await signedOut(client);
    expect(await client.call(whoAmI)).toBeNull();
    await expect(signIn('password', { user: 'guest', password: 'Secret4' })).rejects.toThrow('Incorrect');
    // Making the account once more shows that the name is free, and removing it leaves the store
    // as it was.
    await server.run(async () => Users.remove(await make()));
  });

  test.each(['logins', 'account tickets', 'account networks'])('old %s go at night, and others stay', async name => {
    const kept = collectionNamed(name) as Collection<Document & { userId: string; expires: Date; known: Date }>;
    // One document serves all three collections: each job looks at the date it knows, so both are
    // set to the same time.
    const from = (time: number) => ({ userId: 'nobody', expires: new Date(time), known: new Date(time) });
    const left = await server.run(async () => {
      // Sixty documents dated 1970 have to go, while the one dated a minute ahead has to stay.
      await kept.insertMany([...Array.from({ length: 60 }, () => from(0)), from(serverNow() + 60_000)]);
      // Runs the job's body at once instead of waiting for the night. If no job had this name,
      // nothing would be removed and the count would be 61.
      await jobKinds.get(`remove old ${name}`)?.body(undefined as never, { name, due: new Date(), attempt: 1 });
      return kept.count({ userId: 'nobody' });
    });
    expect(left).toBe(1);
  });

  test('a name or an address belongs to one account, however it is written', async () => {
    const rename = (username: string) =>
      server.run(() =>
        Users.update('bensId', user => {
          user.username = username;
        }),
      );
    await expect(rename('ANNE')).rejects.toThrow('Username already exists');
    // Somebody else's mail address is refused as a username too, because the login takes either in
    // the same field.
    await expect(rename('anne@example.com')).rejects.toThrow('Username already exists');
    await rename('Benjamin');
    await expect(signIn('password', { user: 'ben', password: 'Secret2' })).rejects.toThrow('Incorrect');
    // Gives Ben the name back under which later tests sign him in.
    await rename('ben');
  });

  test('links in mails prove an address and set a forgotten password, once', async () => {
    const client = connect(server);
    // The count is that of all mails this server has kept so far, not of new ones, so it rises
    // from 1 to 5 through this test. A mail sent by an earlier test would shift it.
    const lastLink = async (count: number) => {
      const mails = await eventually(async () => {
        const kept = await keptMails(server);
        expect(kept).toHaveLength(count);
        return kept;
      });
      const address = /http\S+/.exec(mails.at(-1)?.text ?? '')?.[0] ?? '';
      expect(address).toContain(server.url);
      // The part after # carries the kind of link, which is also the name of its login method, and
      // the token.
      return { to: mails.at(-1)?.to, ...openedAccountLink(new URL(address).hash) };
    };
    await expect(client.call(requestPasswordReset, 'nobody@example.com')).rejects.toThrow('404');
    await client.call(requestPasswordReset, 'anne@example.com');
    const { to, link = '', token } = await lastLink(1);
    expect([to, link]).toEqual(['Anne@Example.com', 'resetPassword']);
    const before = await signIn('password', { user: 'anne', password: 'Secret1' });
    // The blank at the end doesn't make it a new password. This refusal leaves the token unused,
    // and the reset below succeeds with it.
    await expect(signIn(link, { token, password: 'Secret1 ' })).rejects.toThrow('the old one');
    // The last argument is the id under which the answer is recorded. The same id gets that answer
    // again; another one meets a token that is used up.
    const reset = (id: string) => server.accounts.login(link, { token, password: 'Secret5' }, 'phone', id);
    const login = await reset('thisLogin');
    // The answer to the reset was lost with the connection, and the phone asks again.
    expect(await reset('thisLogin')).toEqual(login);
    await expect(reset('anotherLogin')).rejects.toThrow('expired');
    await client.login('token', { token: login.token });
    // The link reached Anne by mail, so using it proves the address as well.
    expect(client.user).toMatchObject({ _id: 'annesId', emails: [{ verified: true }] });
    await signedOut(before);
    await expect(signIn(link, { token, password: 'Secret6' })).rejects.toThrow('expired');
    // Back to Secret1, with which the next steps begin.
    await client.call(changePassword, 'Secret5', 'Secret1');

    await server.run(() => sendVerification('annesId', 'thief@new.example'));
    // This link is good until the password changes; after that it has expired without ever being
    // used.
    const unused = await lastLink(2);
    await client.call(changePassword, 'Secret1', 'Secret6');
    await expect(signIn(unused.link ?? '', { token: unused.token })).rejects.toThrow('expired');
    await client.call(changePassword, 'Secret6', 'Secret1');

    // The thief has called just before the change.
    const late = server.transaction(() => sendVerification('annesId', 'thief@new.example', 'ended'));
    // The login named 'ended' doesn't exist, so no mail may go out. The next lastLink expects
    // exactly three mails and would notice a fourth.
    await expect(late).rejects.toThrow('Nobody');
    await server.run(() => sendVerification('annesId', 'anne@new.example'));
    const verification = await lastLink(3);
    const stranger = connect(server);
    const about = { userId: 'annesId', account: 'Anne', address: 'anne@new.example' };
    // Looking at a link doesn't use it up: the login below still works with the same token.
    expect(await stranger.call(lookAtAddressLink, verification.token ?? '')).toEqual({ ...about, isNew: true });
    await client.login(verification.link ?? '', { token: verification.token });
    // The address just proved moves to the front, and the earlier one stays behind it.
    const [first, second] = client.user?.emails ?? [];
    expect([first, second?.address]).toEqual([{ address: 'anne@new.example', verified: true }, 'Anne@Example.com']);

    await server.run(() => sendVerification('annesId', 'ANNE@example.com'));
    const { token: known = '' } = await lastLink(4);
    // Anne has this address already, in another spelling, so it isn't new.
    expect(await stranger.call(lookAtAddressLink, known)).toMatchObject({ isNew: false });
    // Proves the address without signing in whoever opened the link.
    await stranger.call(proveAddress, known);
    expect(stranger.userId).toBeNull();
    await expect(stranger.call(proveAddress, known)).rejects.toThrow('expired');

    // Who proves one address by a new password keeps the other, which nobody has proved.
    await server.run(() =>
      Users.update('annesId', user => {
        for (const email of user.emails ?? []) email.verified = false;
      }),
    );
    await stranger.call(requestPasswordReset, 'anne@example.com');
    await signIn('resetPassword', { token: (await lastLink(5)).token, password: 'Secret7' });
    // The proved address is first again, in its stored spelling, and the other one stays unproved.
    expect((await server.run(() => Users.findOne('annesId')))?.emails).toEqual([
      { address: 'Anne@Example.com', verified: true },
      { address: 'anne@new.example', verified: false },
    ]);
    // Sets the password directly, past the checks of changePassword, to restore the account.
    await server.run(async () => setPassword('annesId', await hashPassword('Secret1')));
  });

  test('a cookie tells plain requests who asks, as long as the login lasts', async () => {
    // The spy lets requests through and merely records them, which gives access to the answers the
    // client gets when it posts its cookie.
    const fetched = vi.spyOn(globalThis, 'fetch');
    const client = connect(server);
    keepLoginCookie(client);
    await client.login('password', { user: 'ben', password: 'Secret2' });
    // The recorded result is a promise of the response, hence the inner await. Before the first
    // request there is none, and the text is empty.
    const lastCookie = async () => (await fetched.mock.results.at(-1)?.value)?.headers.get('set-cookie') ?? '';
    const cookie = await eventually(async () => {
      expect(await lastCookie()).toMatch(/^login=\w+; .*HttpOnly; SameSite=Lax/);
      return lastCookie();
    });
    // Sends what a browser would, the name and value without the attributes, and behind another
    // cookie, since the login needn't come first in the header.
    const ask = () => server.run(() => userOfRequest({ ip: '', headers: { cookie: `a=b; ${cookie.split(';')[0]}` } }));
    expect((await ask())?.username).toBe('ben');

    // A request as another site could send it, and one with a token of nobody.
    const post = (type: string, token = client.loginToken) =>
      fetch(server.url + loginCookiePath, {
        method: 'POST',
        headers: { 'content-type': type },
        body: JSON.stringify({ token }),
      });
    // The first has a token that holds but isn't sent as JSON; the second is proper JSON with a
    // well-formed token that belongs to no login.
    expect([(await post('text/plain')).ok, (await post('application/json', 'x')).ok]).toEqual([false, false]);

    client.logout();
    await eventually(async () => expect(await lastCookie()).toMatch(/^login=; .*Max-Age=0/));
    // The old cookie is still sent here, as by a browser that kept it. It names nobody because the
    // login itself has ended.
    await eventually(async () => expect(await ask()).toBeUndefined());
    fetched.mockRestore();
  });
});

test.skipIf(!postgresProgram)(
  'instances that share a database sign out together and count guesses together',
  async () => {
    const url = await freshDatabase();
    // Each server has its own driver, so what one knows of the other goes through the database.
    const [one, two] = [
      await testServer({ driver: await openPostgres(url) }),
      await testServer({ driver: await openPostgres(url) }),
    ];
    await one.run(() => createAccount({ _id: 'carlsId', username: 'carl' }, { password: 'Secret1' }));
    const client = connect(two);
    await client.login('password', { user: 'carl', password: 'Secret1' });
    // The password changes on one server while the client is connected to the other, which has to
    // hear of it and sign the client out.
    await one.run(async () => setPassword('carlsId', await hashPassword('Secret2')));
    await signedOut(client);

    const guess = (at: Server, password: string) =>
      at.accounts.login('password', { user: 'carl', password }, '1.2.3.4');
    await Promise.allSettled(Array.from({ length: 30 }, () => guess(one, 'wrong')));
    // The right password is refused on the server that saw none of the wrong ones. The count may
    // take a moment to get there, hence the repeated tries.
    await eventually(() => expect(guess(two, 'Secret2')).rejects.toThrow('Too many'));
    await one.close();
    await two.close();
  },
);
