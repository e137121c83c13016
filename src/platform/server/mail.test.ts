import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { eventually } from '#tests/support/eventually.ts';
import { silenceLog } from './log.ts';
import { keptMails, sendMail } from './mail.ts';
import { testServer } from './testing.ts';

test('a mail leaves with its transaction or not at all', async () => {
  silenceLog();
  const server = await testServer();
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
  expect(mails[0]).toMatchObject({ subject: 'done', attachments: [{ filename: 'f', content: 'w7w=' }] });
  await server.close();
});

test('each receiver gets a mail once, also after a refusal that may pass; nobody is asked for again', async () => {
  const received: [to: string, text: string][] = [];
  const asked = new Map<string, number>();
  const isFirst = (what: string) => {
    asked.set(what, (asked.get(what) ?? 0) + 1);
    return asked.get(what) === 1;
  };
  const refusals: Record<string, string> = {
    busy: '451 Later',
    foreign: '554 5.7.1 Relay access denied',
    plain: '550 relay not permitted',
    nobody: '550 5.1.1 Who?',
    none: '550 Who?',
  };
  const post = createServer(socket => {
    let isText = false;
    let text = '';
    let to = '';
    socket.write(isFirst('line') ? '421 Later\r\n' : '220 Hello\r\n');
    socket.on('data', data => {
      if (isText) text += data;
      if (isText && !text.endsWith('\r\n.\r\n')) return;
      const [, command, name = ''] = /^(\w+)(?:.*<(.*)@)?/.exec(String(data)) ?? [];
      if (isText) received.push([to, text]);
      isText = !isText && command === 'DATA';
      if (command === 'RCPT') to = name;
      const isOver = command === 'MAIL' && isFirst('sender');
      const refusal = command === 'RCPT' && isFirst(name) && refusals[name];
      socket.write(`${isOver ? '550 Daily limit' : refusal || (isText ? '354 Go on' : '250 Fine')}\r\n`);
    });
    socket.on('error', () => {});
  });
  await once(post.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void post.close());
  const MAIL_URL = `smtp://127.0.0.1:${(post.address() as AddressInfo).port}`;
  const server = await testServer({ settings: { private: { MAIL_URL, MAIL_FROM: 'Games <games@example.com>' } } });
  const to = ['a@example.com, busy@example.com', 'foreign@example.com', 'nobody@example.com', 'none@example.com'];
  await server.run(() => sendMail({ to, bcc: 'plain@example.com', subject: 'Scores', html: '<b>7</b>' }));
  await eventually(async () =>
    expect(await server.driver.query(`SELECT name FROM jobs WHERE kind = 'mail'`)).toEqual([]),
  );
  expect(received.map(([name]) => name).sort()).toEqual(['a', 'busy', 'foreign', 'plain']);
  for (const [, text] of received) {
    expect(text).toMatch(/^From: Games <games@example.com>$/m);
    expect(text).toMatch(/^<b>7<\/b>$/m);
    expect(text).not.toContain('plain@');
  }
  await server.close();
});
