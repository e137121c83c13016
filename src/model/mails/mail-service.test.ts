import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { testServer } from '#platform/server/testing.ts';
import { eventually } from '#tests/support/eventually.ts';
import '../all.server.ts';
import { sendByTemplate } from './mail-service.server.ts';
import { startMailService } from './mail-stand-in.server.ts';

let service: Awaited<ReturnType<typeof startMailService>>;
beforeAll(async () => {
  service = await startMailService();
});
afterAll(() => service.close());

test.each([
  ['leaves by our own mail server', { MAIL_URL: 'smtp://127.0.0.1:1' }, 'mail'],
  ['waits for a better one, where there is no mail server', {}, 'template mail'],
])('a mail whose token the e-mail service refuses %s', async (_, settings, waiting) => {
  // Has to be spread after `service.settings`, whose valid token it replaces.
  const POSTMARK_SETTINGS = { default: { POSTMARK_SERVER_TOKEN: 'revoked' } };
  const server = await testServer({
    settings: { private: { ...service.settings, POSTMARK_SETTINGS, ...settings, ALLOW_PRIVATE_ADDRESSES: true } },
  });
  onTestFinished(() => server.close());
  const otherwise = { subject: 'Your code', text: 'fox' };
  await server.run(() => sendByTemplate({ to: 'ann@example.com', templateId: 7, model: {}, otherwise }));
  await eventually(async () => {
    // Counts only jobs that were tried and are no longer held, so a first try under way doesn't
    // pass for the result.
    const tried = await server.driver.query('SELECT kind FROM jobs WHERE tries > 0 AND leased IS NULL');
    expect(tried).toEqual([{ kind: waiting }]);
  });
});
