/*
 * Checks the finished letters: which blocks a daily mail has, in which language it ends, and how
 * the name of an account is shown. One server serves all tests and lends them its settings through
 * `server.run`. Only the second test really mails something, and reads it back from the kept
 * mails.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { accountLetters, sendVerification } from '#platform/server/accounts/mailed-links.ts';
import { keptMails } from '#platform/server/mail.ts';
import type { Server } from '#platform/server/server.ts';
import { testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import { MailTemplates } from './mail-templates.server.ts';

let server: Server;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

test('a daily mail has a list only when there is one, and ends in the language of its reader', async () => {
  const [full, bare, dutch, unknown] = await server.run(() => [
    MailTemplates.dailyEmail('Today', 'Plans', '<li>Tour</li>', 'en'),
    MailTemplates.dailyEmail(undefined, undefined, undefined, 'en'),
    MailTemplates.accountEmail('Today', 'Plans', undefined, 'nl'),
    MailTemplates.dailyEmail('Today', 'Plans', undefined, 'gr'),
  ]);
  // Checks the order of the blocks too. A dot matches no line break, so this holds only while the
  // letter is joined without any between these parts.
  expect(full).toMatch(/Plans.*free_white_blue\.jpg.*<li>Tour<\/li>.*free_blue_white\.jpg.*Kind regards/);
  expect(bare).not.toMatch(/undefined|null|<ul|free_/);
  expect(dutch).toContain('Met vriendelijke groet');
  // `gr` is no language that the texts know, and the greeting falls back to English.
  expect(unknown).toContain('Kind regards');
});

test('a letter about an account speaks its language', async () => {
  const emails = [{ address: 'anna@example.com', verified: false }];
  // This name holds both markup and something like a domain, so one letter shows how each is
  // treated.
  await server.run(async () =>
    sendVerification(await Users.insert({ username: '<b>.evil.example', emails, adminLanguage: 'de' })),
  );
  // The mail may not be there yet when the call returns, so this asks until there is exactly one.
  const [mail] = await eventually(async () => {
    const mails = await keptMails(server);
    expect(mails).toHaveLength(1);
    return mails;
  });
  expect(mail).toMatchObject({ to: 'anna@example.com', subject: 'Bestätigen Sie Ihre E-Mail-Adresse' });
  // Takes the link from the plain text, to prove that the HTML leads to the same address.
  const [link = ''] = /http\S+#verify-email=\S+/.exec(mail?.text ?? '') ?? [];
  expect(mail?.html).toContain(`href="${link}"`);
  // The name of an account is anybody's choice: no mail program makes a link of it.
  expect(mail?.text).toContain('„<b>. evil. example“');
  expect(mail?.html).toContain('„&#60;b&#62;. evil. example“');
});

// A dot gets a space after it, which breaks up a domain. Longer names are cut and end in an
// ellipsis: `Locked!Call0900-1234` stops before its first digit, `Account locked! Call 0900 12345`
// after its first word.
test.each([
  ['anna@tours.example', 'anna@tours. example'],
  ['Anna 2', 'Anna…'],
  ['Account locked! Call 0900 12345', 'Account…'],
  ['Locked!Call0900-1234', 'Locked!Call…'],
])('a letter knows an account by its name, and a stranger has no room for a message there: %s', (username, shown) =>
  server.run(() => {
    expect(accountLetters.verifyEmail({ _id: 'anna', username }, '').text).toContain(`“${shown}”`);
  }),
);
