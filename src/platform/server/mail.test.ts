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

test('a mail that the mail server refuses for now is handed in again, one to nobody is not', async () => {
  const received: string[] = [];
  let visits = 0;
  const post = createServer(socket => {
    let isText = false;
    let text = '';
    socket.write(++visits === 1 ? '421 Later\r\n' : '220 Hello\r\n');
    socket.on('data', data => {
      if (isText) text += data;
      const command = String(data).slice(0, 4).toUpperCase();
      if (isText && !text.endsWith('\r\n.\r\n')) return;
      if (isText) received.push(text);
      isText = !isText && command === 'DATA';
      const isUnknown = command === 'RCPT' && String(data).includes('nobody');
      socket.write(isUnknown ? '550 Who?\r\n' : isText ? '354 Go on\r\n' : '250 Fine\r\n');
    });
    socket.on('error', () => {});
  });
  await once(post.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void post.close());
  const MAIL_URL = `smtp://127.0.0.1:${(post.address() as AddressInfo).port}`;
  const server = await testServer({ settings: { private: { MAIL_URL, MAIL_FROM: 'Games <games@example.com>' } } });
  await server.run(() => sendMail({ to: 'a@example.com', subject: 'Scores', html: '<b>7</b>' }));
  await eventually(() => expect(received).toHaveLength(1));
  expect(received[0]).toMatch(/^From: Games <games@example.com>$/m);
  expect(received[0]).toMatch(/^<b>7<\/b>$/m);
  expect(visits).toBe(2);
  await server.run(() => sendMail({ to: 'nobody@example.com', subject: 'Scores', text: '7' }));
  await eventually(async () => {
    expect(visits).toBe(3);
    expect(await server.driver.query(`SELECT name FROM jobs WHERE kind = 'mail'`)).toEqual([]);
  });
  await server.close();
});
