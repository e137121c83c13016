/*
 * Runs the settings operations as various accounts against one server that all tests share. What a
 * test stores stays for the next, so the order counts: the first needs 'acme' without settings,
 * and the check of what admins see of 'bolt' has to come before its agreement is signed. The last
 * test reads the agreement as a web page, over HTTP.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { mailsOut } from '#allowances.ts';
import { startLogin } from '#platform/server/accounts/logins.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import '../all.server.ts';
import { makeWorld } from '../testing/world.server.ts';
import { type CustomerSettings, Settings } from './settings.ts';
import {
  acceptDataProcessingAgreement,
  addAdminSecondaryEmail,
  getAdminSecondaryEmails,
  getCompanyInfo,
  getPublicSettingsKey,
  getSettingsForUserGroup,
  hasAcceptedDataProcessingAgreement,
  removeAdminSecondaryEmail,
  setCreditsWarningThreshold,
} from './settings-operations.ts';

let server: Server;
/**
 * The edition with the longer key stands first on purpose, for the lookup by 'bolt' below. The
 * server token is there to show that it reaches no reader.
 */
const bolt: Omit<CustomerSettings, '_id'> = {
  group: 'bolt',
  public: {
    companyName: 'Bolt',
    domains: [
      { domain: 'https://city.bolt.example', app: 'bolt-city', appName: 'City' },
      { domain: 'https://bolt.example', app: 'bolt', appName: 'Plain' },
    ],
  },
  private: {
    MAIL_TO: ['office@bolt.example'],
    emailSettings: { POSTMARK_MAIL_FROM_EMAILS: ['play@bolt.example'], POSTMARK_SERVER_TOKEN: 'secret' },
  },
};

beforeAll(async () => {
  // These values are what the lookups expect when they fall back on the deployment.
  server = await testServer({
    settings: { public: { app: 'games', appName: 'Games', companyName: 'Games Ltd' }, private: {} },
  });
  await makeWorld(server);
  // Stored in another partition than 'bolt', so the tests also prove that settings are found by
  // their group wherever they lie.
  await server.transaction(() => Settings.insert(bolt), { partition: 'TrovelRoot' });
});
afterAll(() => server.close());

test('a customer without settings has the deployment’s, and gets its own with the first that is saved', async () => {
  // Before the first save each read gives an empty answer instead of failing.
  expect(await callAs(server, 'adminA', getCompanyInfo)).toEqual({});
  expect(await callAs(server, 'adminA', hasAcceptedDataProcessingAgreement)).toBe(false);
  expect(await callAs(server, 'adminA', getAdminSecondaryEmails, 'adminA')).toEqual([]);
  expect(await callAs(server, 'adminA', getSettingsForUserGroup, 'acme')).toBeNull();
  // Removing must not create settings, hence 0 changed documents.
  expect(await callAs(server, 'adminA', removeAdminSecondaryEmail, 'adminA', 'x@acme.example')).toBe(0);

  // The repeated address still counts 1, for the document, though the list doesn't grow. The last
  // one has a quoted name and a numeric address in brackets.
  for (const address of ['x@acme.example', 'x@acme.example', '"Ada L."@[10.0.0.1]']) {
    expect(await callAs(server, 'root', addAdminSecondaryEmail, 'adminA', address)).toBe(1);
  }
  const two = '"x"@acme.example,"y"@acme.example';
  // Each of these breaks the pattern in its own way, for example by a missing or one-letter last
  // part, a space, a dot before the @ or an underscore in the domain.
  for (const address of [
    '',
    'x',
    'x@acme',
    'x@acme.e',
    'a b@acme.example',
    'x.@acme.example',
    'x@ac_me.example',
    two,
  ]) {
    const adding = callAs(server, 'adminA', addAdminSecondaryEmail, 'adminA', address);
    await expect(adding).rejects.toMatchObject({ code: 302, reason: 'Invalid Email address' });
  }
  // Three additions left two addresses, as one was a repeat.
  expect(await callAs(server, 'adminA', getAdminSecondaryEmails, 'adminA')).toHaveLength(2);
  await callAs(server, 'adminA', removeAdminSecondaryEmail, 'adminA', 'x@acme.example');
  expect(await callAs(server, 'adminA', getAdminSecondaryEmails, 'adminA')).toEqual(['"Ada L."@[10.0.0.1]']);
  // The staff made the first change, yet the document belongs to the customer's partition.
  expect(await server.run(() => Settings.findOne({ group: 'acme' }))).toMatchObject({ _groupId: 'acme' });

  const add = (n: number) => callAs(server, 'adminA', addAdminSecondaryEmail, 'adminA', `${n}@acme.example`);
  // One address is still in the list, so the first number is dropped: with a limit of 5, the
  // numbers 1 to 4 would fill it.
  const [, ...further] = Array.from({ length: mailsOut.toOffice }, (_, n) => n);
  for (const n of further) await add(n);
  // This number has not been added yet, so it is the limit that refuses it and not the rule for
  // repeats that lets it pass.
  await expect(add(mailsOut.toOffice)).rejects.toMatchObject({ code: 302 });
});

// An undefined result means that the value is refused. The halves show that rounding comes first:
// 0.5 is kept as 1, while 999.5 would be 1000.
test.each([
  [0.5, 1],
  [999.4, 999],
  ['12', 12],
  [999.5, undefined],
  [0.4, undefined],
  ['many', undefined],
  [null, undefined],
])('a warning threshold of %j is kept as %j', async (typed, kept) => {
  const setting = callAs(server, 'adminA', setCreditsWarningThreshold, 'adminA', typed);
  if (kept === undefined) {
    await expect(setting).rejects.toMatchObject({ code: 404, reason: 'Threshold must be between 1 and 999' });
    return;
  }
  expect(await setting).toBe(1);
  // Read as a player, because the threshold belongs to the public part that all users of the
  // customer see.
  const settings = await callAs(server, 'playerA', getSettingsForUserGroup, 'acme');
  expect(settings?.public?.CREDITS_THRESHOLD).toBe(kept);
});

test('users see what is public of their own customer, admins the rest of it, and nobody the keys', async () => {
  // Splits the fixture into what users may see and what only admins may.
  const { private: hidden, ...shown } = bolt;
  const seen = (who: string | null, group: string | null) => callAs(server, who, getSettingsForUserGroup, group);
  // The id comes along although the view doesn't name it.
  for (const who of ['playerB', 'leaderB'])
    expect(await seen(who, 'bolt')).toEqual({ _id: expect.anything(), ...shown });
  // The comparison is exact, so a server token in the answer would fail it.
  const whole = await seen('adminB', 'bolt');
  expect(whole?.private).toEqual({
    MAIL_TO: hidden?.MAIL_TO,
    emailSettings: { POSTMARK_MAIL_FROM_EMAILS: ['play@bolt.example'] },
  });
  expect(await seen('root', 'bolt')).toEqual(whole);
  // Admins and players of another customer, and callers without a login, get null and no error.
  for (const who of ['adminA', 'playerA', null]) expect(await seen(who, 'bolt')).toBeNull();
});

describe('a setting of the edition that runs', () => {
  // Gives both forms that the lookup uses: the origin to find the customer, the host to find the
  // edition within it.
  const at = (origin: string) => ({ origin, host: new URL(origin).host });
  // With the key 'bolt' the customer is found by its exact edition, but the name comes from the
  // first edition whose key contains it, 'bolt-city', hence 'City'.
  test.each([
    ['of a customer', { key: 'companyName', group: 'bolt' }, 'Bolt'],
    ['at its address', { key: 'appName', searchDomain: at('https://city.bolt.example') }, 'City'],
    ['by its key, which also fits the longer one before it', { key: 'appName', customApp: 'bolt' }, 'City'],
    ['that the edition lacks', { key: 'oneSignalAppId', customApp: 'bolt-city' }, ''],
    ['that is no setting', { key: 'constructor', customApp: 'bolt-city' }, ''],
    ['of the deployment', { key: 'appName', searchDomain: at('https://elsewhere.example') }, 'Games'],
    ['of the deployment for customers without editions', { key: 'app', group: 'acme' }, 'games'],
    ['of the deployment for customers without a name', { key: 'companyName', group: 'acme' }, 'Games Ltd'],
    ['that no deployment has', { key: 'oneSignalAppId', group: 'acme' }, ''],
  ])('%s', async (_name, query, value) => {
    // Asked without a login, which this operation doesn't need.
    expect(await callAs(server, null, getPublicSettingsKey, query)).toBe(value);
  });

  test('needs to be told which', async () => {
    // An empty host counts as none, and there is no group or app key either.
    const asking = callAs(server, null, getPublicSettingsKey, { key: 'app', searchDomain: { host: '' } });
    await expect(asking).rejects.toMatchObject({ code: 400, reason: 'Not Authorized - getSettingsKey' });
  });
});

test('an admin accepts the data-processing agreement once for the whole customer, and for no other', async () => {
  // The company's name sent here differs from the one in the settings, and the latter must be
  // recorded.
  await callAs(server, 'adminB', acceptDataProcessingAgreement, 'Bo', 'Somebody else’s company', 'nl');
  // The second signature is accepted without an error, but the name and language of the first must
  // stand.
  await callAs(server, 'colleagueB', acceptDataProcessingAgreement, 'Cas', 'Bolt', 'en');
  expect(await callAs(server, 'leaderB', hasAcceptedDataProcessingAgreement)).toBe(true);
  expect(await callAs(server, 'adminA', hasAcceptedDataProcessingAgreement)).toBe(false);
  const { private: hidden } = (await callAs(server, 'adminB', getSettingsForUserGroup, 'bolt')) ?? {};
  // The addresses must survive, as the agreement is added to the private part and doesn't replace
  // it.
  expect(hidden).toMatchObject({
    MAIL_TO: ['office@bolt.example'],
    dataProcessingAgreement: { name: 'Bo', companyName: 'Bolt', language: 'nl' },
  });
});

test('the agreement names its parties in the reader’s language, and the operator’s own takes its place', async () => {
  // The page is fetched as a browser would, so it needs a real login in a cookie.
  const { token } = await server.run(() => startLogin('adminB'));
  const read = async (language: string) => {
    const headers = { cookie: `login=${token}` };
    return (await fetch(`${server.url}/processing-agreement/view/${language}`, { headers })).text();
  };
  expect(await read('de')).toMatch(/<h1>Vertrag zur Auftragsverarbeitung<\/h1><p>.*zwischen Bolt \(.*und Games Ltd \(/);
  // A language without an agreement of its own gets the English one.
  expect(await read('fr')).toContain('<h1>Data-processing agreement</h1>');
  await mkdir(join(server.data, 'agreements'), { recursive: true });
  // Written while the server runs: the next request must already give this text in place of the
  // whole German page.
  await writeFile(join(server.data, 'agreements/processing-agreement-template.de.html'), 'Unser Vertrag');
  expect(await read('de')).toBe('Unser Vertrag');
});
