/*
 * Takes accounts through their pages in a browser against one test server: confirming an address,
 * replacing a forgotten password, choosing between roles and registering. The server and the
 * account `ada` are made once, so whatever one test leaves behind is there for the next, and the
 * second test needs that user name to be taken. Mails are read back from the server's store, and
 * the link in the newest one takes the browser to its next step. The first test counts these mails
 * from one, so its steps must keep their order.
 */
import { beforeAll, expect, test } from 'vitest';
import { eventually } from './support/eventually.ts';
import '#model/all.server.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { createAccount } from '#platform/server/accounts/records.ts';
import '#platform/server/client-files.ts';
import { keptMails } from '#platform/server/mail.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { desk, openBrowser } from './support/browser.ts';

const address = 'ada@tours.example';

let server: Server;
beforeAll(async () => {
  server = await testServer();
  // The unconfirmed address is what holds the first sign-in at the confirmation step, and the role
  // is what opens the back office after it.
  await server.run(() =>
    createAccount(
      {
        username: 'ada',
        group: 'tours',
        emails: [{ address, verified: false }],
        roles: [{ role: 'admin' }],
      },
      { password: 'Secret12' },
    ),
  );
  // Vitest takes a function that `beforeAll` returns as the teardown and runs it after the file's
  // last test.
  return () => server.close();
});

/** The link in the last mail that was written. */
const mailedLink = (count: number) =>
  eventually(async () => {
    const mails = await keptMails(server);
    // The exact count is the guard: as long as the new mail isn't there this throws, so the link
    // of an earlier mail isn't returned by mistake.
    expect(mails).toHaveLength(count);
    // Matches an address up to a fragment of the form `#name=token`. Without a match `link` is
    // undefined, and `new URL('undefined')` throws, which fails this attempt as well.
    const [link] = /http\S+#[\w-]+=\w+/.exec(String(mails.at(-1)?.text)) ?? [];
    // Callers put the fragment, which keeps its `#`, behind the test server's own address, so the
    // host named in the mail doesn't matter.
    return new URL(String(link)).hash;
  });

test('an e-mail address is confirmed before the back office opens, and a forgotten password is replaced', async () => {
  const page = await openBrowser({ ...desk, expectedErrors: /favicon/ });
  // Returns after the click without waiting for an outcome, so it serves for refused and accepted
  // passwords alike. The caller waits for what should appear.
  const signIn = async (password: string) => {
    await page.getByLabel('User name or email address').fill('ada');
    await page.getByLabel('Password', { exact: true }).fill(password);
    await page.getByRole('button', { name: 'Sign in' }).click();
  };
  await page.goto(`${server.url}/admin/login`);
  await signIn('Secret13');
  await page.getByRole('alert').getByText('Check your user name and password').waitFor();
  // The page of the own account asks people to sign in first.
  await page.goto(`${server.url}/account-status`);
  await signIn('Secret12');
  // There is no `goto` after this: logging out has to lead to a sign-in form, or the next `signIn`
  // finds no fields.
  await page.getByRole('link', { name: 'Log out' }).click();
  await signIn('Secret12');
  await page.getByRole('button', { name: 'Send confirmation email' }).click();
  // The mail is written all the same, and `mailedLink(1)` finds it in the store.
  await page.getByText('This server doesn’t send emails yet.').waitFor();

  // A link that is opened in another tab moves the first page on, too.
  const elsewhere = await page.context().newPage();
  await elsewhere.goto(`${server.url}/${await mailedLink(1)}`);
  await page.getByRole('heading', { name: 'Locations' }).waitFor();
  await elsewhere.close();

  await page.getByRole('button', { name: 'Settings and more' }).click();
  await page.getByRole('link', { name: 'Log out' }).click();
  await page.getByRole('link', { name: 'Forgot your password?' }).click();
  await page.getByLabel('Email address').fill(address);
  await page.getByRole('button', { name: 'Send me a link' }).click();
  await page.getByText('This server doesn’t send emails yet.').waitFor();

  // Two is the confirmation mail plus this one. Waiting for the second keeps the link that was
  // already used from being opened again.
  await page.goto(`${server.url}/${await mailedLink(2)}`);
  await page.getByLabel('New password', { exact: true }).fill('Secret34');
  // The mismatch comes first. Only the repetition is corrected before the second save, so the form
  // has to keep the new password in its first field.
  await page.getByLabel('New password (again)').fill('Secret43');
  await page.getByRole('button', { name: 'Save password' }).click();
  await page.getByText('The two passwords aren’t the same.').waitFor();
  await page.getByLabel('New password (again)').fill('Secret34');
  await page.getByRole('button', { name: 'Save password' }).click();
  // A locator looks anew at each use, so this one also serves for the second change of password
  // further down.
  const confirmation = page.getByRole('dialog', { name: 'Your password has been changed' });
  await confirmation.waitFor();
  await page.getByRole('button', { name: 'Close' }).click();

  // Nobody signs in between the new password and this page: following the link and saving must
  // have done that.
  await page.goto(`${server.url}/admin`);
  await page.getByRole('heading', { name: 'Locations' }).waitFor();

  // A person who is still signed in, and doesn't know the old password, gets to the form too.
  await page.goto(`${server.url}/password-reset`);
  // No address is filled in this time, as the person is signed in.
  await page.getByRole('button', { name: 'Send me a link' }).click();
  await page.getByText('This server doesn’t send emails yet.').waitFor();
  await page.goto(`${server.url}/${await mailedLink(3)}`);
  await page.getByLabel('New password', { exact: true }).fill('Secret56 ');
  await page.getByLabel('New password (again)').fill('Secret56 ');
  await page.getByRole('button', { name: 'Save password' }).click();
  await confirmation.waitFor();

  // A person with several roles chooses between them, also behind the players' door.
  const giveRoles = (...roles: string[]) =>
    server.run(async () => {
      const ada = await Users.findOne({ username: 'ada' });
      await Users.update(ada?._id ?? '', user => {
        // Replaces the whole list: `giveRoles('admin', 'gameleader')` leaves two roles, and
        // `giveRoles()` leaves none.
        user.roles = roles.map(role => ({ role }));
      });
    });
  await giveRoles('admin', 'gameleader');
  await page.goto(`${server.url}/login`);
  await page.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('link', { name: 'Games I lead' }).click();
  await page.getByRole('heading', { name: 'Your games' }).waitFor();

  // A person without any role isn't left to think that the password was wrong.
  await giveRoles();
  for (const door of ['login', 'new/login', 'admin/login']) {
    await page.goto(`${server.url}/${door}`);
    await page.getByText('This account doesn’t open anything').waitFor();
  }
});

test('who registers on a small phone sees at its lowest button what is wrong, and goes on from there', async () => {
  // Only the size is given here. `tap` works only in a context with touch, which has to come from
  // the defaults of `openBrowser`.
  const page = await openBrowser({ viewport: { width: 360, height: 540 } });
  await page.goto(`${server.url}/register`);
  // The user name is the one wrong answer, since the account made in `beforeAll` has it already.
  const answers = {
    'First name': 'Grace',
    'Last name': 'Hopper',
    Company: 'Compilers',
    'User name': 'ada',
    'Email address': 'grace@tours.example',
    Password: 'Secret12',
  };
  for (const [label, answer] of Object.entries(answers)) await page.getByLabel(label, { exact: true }).fill(answer);
  const signUp = page.getByRole('button', { name: 'Create account' });
  await signUp.tap();
  const message = page.getByRole('alert');
  await message.waitFor();
  // The box is measured from the top of the viewport, so a `y` above 0 means that the message
  // isn't scrolled out at the upper edge. Without a box the value is undefined and the check fails
  // too.
  await eventually(async () => expect((await message.boundingBox())?.y).toBeGreaterThan(0));

  // Only this field is filled again, so the other answers must have outlived the refusal.
  await page.getByLabel('User name', { exact: true }).fill('grace');
  await signUp.tap();
  await page.getByRole('button', { name: 'Send confirmation email' }).waitFor();
});

test('who registers in a language that the office lacks confirms the address in that language', async () => {
  const page = await openBrowser(desk);
  await page.goto(`${server.url}/register?lang=fr`);
  const answers = { firstName: 'Marie', lastName: 'C.', username: 'marie', email: 'marie@tours.example' };
  // The fields are found by their `name` attribute, because their labels are in French here.
  for (const [name, answer] of Object.entries(answers)) await page.locator(`[name=${name}]`).fill(answer);
  await page.locator('[name=password]').fill('Secret12');
  await page.locator('[type=submit]').click();
  // Earlier tests may have left mails on this server, so they are counted before the click that
  // causes the next one.
  const before = (await keptMails(server)).length;
  await page.getByRole('button', { name: 'Envoyer l’e-mail de confirmation' }).click();
  const link = await mailedLink(before + 1);
  // The subject is looked up and not written out, so the test checks the language of the mail and
  // not the wording of a translation.
  expect((await keptMails(server)).at(-1)?.subject).toBe(i18n.__('account_mail_verify_subject', {}, 'fr'));

  await page.goto(`${server.url}/${link}`);
  await page.waitForURL(`${server.url}/admin`);
  // From now on the account has the language in which its office is read.
  await eventually(async () =>
    expect(await server.run(() => Users.findOne({ username: 'marie' }))).toMatchObject({ adminLanguage: 'en' }),
  );
});
