/*
 * Checks how mails wait as jobs, leave through a mail server and are tried again, by talking to a
 * small SMTP server on this machine. A test gives `startPost` a function that decides the replies,
 * puts the address it gets into MAIL_URL, and judges by what that function saw or by what was
 * logged. Jobs run after the call that made them, so results are waited for with `eventually`.
 * Whether the log is silent is shared by the whole module, so tests that read the log switch it on
 * and then off again.
 */
import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { eventually } from '#tests/support/eventually.ts';
import { silenceLog } from './log.ts';
import { keptMails, sendMail } from './mail.ts';
import { checkMailServer } from './mail-check.ts';
import type { Server } from './server.ts';
import { testServer } from './testing.ts';

test('a mail leaves with its transaction or not at all', async () => {
  silenceLog();
  const server = await testServer();
  // `work` runs after the mail is asked for but inside the same transaction, so an error from it
  // has to take the waiting mail away too.
  const send = (subject: string, work = () => {}) =>
    server.transaction(async () => {
      await sendMail({ to: 'a@example.com', subject, text: 'x', attachments: [{ filename: 'f', content: 'ü' }] });
      work();
    });
  await expect(
    send('undone', () => {
      throw new Error('no');
    }),
  ).rejects.toThrow('no');
  await send('done');
  const mails = await eventually(async () => {
    const kept = await keptMails(server);
    expect(kept).toHaveLength(1);
    return kept;
  });
  // The text "ü" is two bytes in UTF-8, C3 BC, which give "w7w=" in Base64.
  expect(mails[0]).toMatchObject({ subject: 'done', attachments: [{ filename: 'f', content: 'w7w=' }] });
  await server.close();
});

/**
 * A string replaces the usual reply; false, undefined or an empty string leave it. `connection` is
 * one object for each socket, so an answer can note there what later commands of the same
 * connection need.
 */
type Answer = (command: string, told: string, connection: Record<string, string>) => string | false | undefined;

/** A mail server that answers commands, a mail's text ("TEXT") and new connections ("") as told, and fine otherwise. */
async function startPost(answer: Answer) {
  const post = createServer(socket => {
    const connection = {};
    let isText = false;
    let text = '';
    socket.write(`${answer('', '', connection) || '220 Hello'}\r\n`);
    socket.on('data', data => {
      if (isText) text += data;
      // A mail's text may come in several pieces, and gets its one reply only after the line with
      // a single dot that ends it.
      if (isText && !text.endsWith('\r\n.\r\n')) return;
      const [, command = '', address = ''] = /^(\w+)(?:.*<(.*)>)?/.exec(String(data)) ?? [];
      const own = isText ? answer('TEXT', text, connection) : answer(command, address, connection);
      // Set only after `own` is found, which needs the state before this piece: DATA turns text
      // on, and the end of the text turns it off.
      isText = !isText && command === 'DATA';
      socket.write(`${own || (isText ? '354 Go on' : '250 Fine')}\r\n`);
    });
    // Without a listener, a connection that breaks off would throw in the test's process.
    socket.on('error', () => {});
    socket.on('close', () => answer('CLOSED', '', connection));
  });
  await once(post.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void post.close());
  return `smtp://127.0.0.1:${(post.address() as AddressInfo).port}`;
}

/**
 * A mail's row in `jobs` goes when its job is done, also when its address turned out to be
 * nobody's. So this waits for the end of all tries, not for a delivery.
 */
const sent = (server: Server) =>
  eventually(async () => expect(await server.driver.query(`SELECT name FROM jobs WHERE kind = 'mail'`)).toEqual([]));

test('where a customer’s sender is refused for good, the mail leaves from the system’s under the customer’s name', async () => {
  const texts: string[] = [];
  const MAIL_URL = await startPost((command, name) => {
    if (command === 'TEXT') texts.push(name);
    // A 553 to MAIL isn't about a receiver, and counts as lasting, so `deliver` sends once more in
    // the same run with the address from MAIL_FROM.
    return command === 'MAIL' && name === 'tours@acme.example' ? '553 5.7.1 Not your address' : undefined;
  });
  const server = await testServer({ settings: { private: { MAIL_URL, MAIL_FROM: 'Games <games@example.com>' } } });
  const mail = {
    to: 'a@example.com',
    subject: 'Scores',
    html: '<p>Won</p>',
    from: '"Acme Tours" <tours@acme.example>',
  };
  await server.run(() => sendMail(mail));
  await sent(server);
  expect(texts).toHaveLength(1);
  expect(texts[0]).toMatch(/^From: Acme Tours <games@example.com>\r$/m);
  expect(texts[0]).toMatch(/^Reply-To: Acme Tours <tours@acme.example>\r$/m);
  expect(texts[0]).toMatch(/^Won\r$/m);
  await server.close();
});

test('a mail server that takes three at once is soon asked for no more, and first for what somebody waits for', async () => {
  let open = 0;
  let refused = 0;
  const order: string[] = [];
  const MAIL_URL = await startPost((command, name, connection) => {
    if (command === 'RCPT') order.push(name);
    // Refused connections close as well. Only those that were let in may lower the count, or more
    // than three would get in.
    if (command === 'CLOSED' && connection.isIn) open--;
    if (command) return undefined;
    if (open === 3) return `421 No more than three, for the ${++refused}th time`;
    connection.isIn = 'yes';
    open++;
    return undefined;
  });
  const server = await testServer({ settings: { private: { MAIL_URL, MAIL_FROM: 'Games <games@example.com>' } } });
  await server.transaction(async () => {
    for (let i = 0; i < 40; i++) await sendMail({ to: `${i}@example.com`, subject: 'Scores', text: 'x' });
    await sendMail({ to: 'locked-out@example.com', subject: 'Password', text: 'x', isUrgent: true });
  });
  await sent(server);
  expect(order).toHaveLength(41);
  // If 16 connections open at once and three get in, 13 are refused, and each refusal lowers the
  // line's limit by one, from 16 to 3. The rest is leeway for connections that the server still
  // counts as open.
  expect(refused).toBeLessThan(20);
  // It was asked for last, but is due before all others and passes those in the line that aren't
  // urgent.
  expect(order.indexOf('locked-out@example.com')).toBeLessThan(16);
  await server.close();
});

test('a start tells in a line what is wrong with the address of the mail server, and nothing of its password', async () => {
  // Offering AUTH makes the client log in if the address has a user name. Without one it never
  // sends AUTH, so the first case succeeds and logs nothing.
  const right = await startPost(command =>
    command === 'EHLO' ? '250-Hello\r\n250 AUTH PLAIN' : command === 'AUTH' && '535 5.7.8 Who?',
  );
  const cases: [MAIL_URL: string, told: RegExp][] = [
    [right, /^$/],
    [right.replace('//', '//games:hush@'), /password; .* response="535 5.7.8 Who\?"$/],
    [right.replace('smtp', 'smtps'), /needs smtp:\/\/ in place of smtps:\/\/$/],
    ['smtp://localhost:1', /nobody answers/],
  ];
  silenceLog(false);
  const told = vi.spyOn(console, 'log').mockImplementation(() => {});
  for (const [MAIL_URL, line] of cases) {
    told.mockClear();
    await checkMailServer({ settings: { public: {}, private: { MAIL_URL } } });
    expect(told.mock.calls.join()).toMatch(line);
    expect(told.mock.calls.join()).not.toContain('hush');
  }
  told.mockRestore();
  silenceLog();
});

test('the log of a mail that can’t leave has nothing of a password, however that is written', async () => {
  // The host ends at the first slash, so "hush" is taken for the machine's name, and an error of
  // the name lookup would repeat it.
  const server = await testServer({ settings: { private: { MAIL_URL: 'smtp://games:a@hush/b@127.0.0.1' } } });
  silenceLog(false);
  const told = vi.spyOn(console, 'log').mockImplementation(() => {});
  await server.run(() => sendMail({ to: 'a@example.com', subject: 'Scores', text: 'x' }));
  await eventually(async () => expect(told.mock.calls.join()).toMatch(/A job failed .* MAIL_URL names no machine/));
  expect(told.mock.calls.join()).not.toContain('hush');
  told.mockRestore();
  silenceLog();
  await server.close();
});

test('each receiver gets a mail once, also after a refusal that may pass; nobody is asked for again', async () => {
  const received: [to: string, text: string][] = [];
  const asked = new Map<string, number>();
  const isFirst = (what: string) => {
    asked.set(what, (asked.get(what) ?? 0) + 1);
    return asked.get(what) === 1;
  };
  // Each is given once. The first three may pass: 451 is temporary, 5.7.1 isn't a code for an
  // unknown address, and "relay" marks a plain 550 as one that may pass. The last two mean that
  // nobody has the address.
  const refusals: Record<string, string> = {
    busy: '451 Later',
    foreign: '554 5.7.1 Relay access denied',
    plain: '550 relay not permitted',
    nobody: '550 5.1.1 Who?',
    none: '550 Who?',
  };
  const MAIL_URL = await startPost((command, told, connection) => {
    const name = told.replace(/@.*/, '');
    if (command === 'TEXT') received.push([connection.to ?? '', told]);
    if (command === 'RCPT') connection.to = name;
    if (command === 'RCPT') return isFirst(name) && refusals[name];
    // The first connection and the first sender are refused too. Neither refusal is about a
    // receiver, so no mail may be given up for it.
    return (
      (!command && isFirst('line') && '421 Later') || (command === 'MAIL' && isFirst('sender') && '550 Daily limit')
    );
  });
  const server = await testServer({ settings: { private: { MAIL_URL, MAIL_FROM: 'Games <games@example.com>' } } });
  const to = ['a@example.com, busy@example.com', 'foreign@example.com', 'nobody@example.com', 'none@example.com'];
  await server.run(() => sendMail({ to, bcc: 'plain@example.com', subject: 'Scores', html: '<b>7</b>' }));
  await sent(server);
  // A second try for "nobody" or "none" would be accepted and show up here, and a mail sent twice
  // would show its name twice.
  expect(received.map(([name]) => name).sort()).toEqual(['a', 'busy', 'foreign', 'plain']);
  for (const [, text] of received) {
    expect(text).toMatch(/^From: Games <games@example.com>$/m);
    expect(text).toMatch(/^<b>7<\/b>$/m);
    expect(text).not.toContain('plain@');
  }
  await server.close();
});
