import { expect, test, vi } from 'vitest';
import { silenceLog } from '#platform/server/log.ts';
import { knownSettings } from './known-settings.server.ts';

test('visitors get the public settings alone; the log names others and wrong kinds, and tells nothing of what they say', () => {
  silenceLog(false);
  const told = vi.spyOn(console, 'log').mockImplementation(() => {});
  const settings = {
    public: {
      appName: 'City',
      capacity: '50',
      SERVER_URL: 'hush.example',
      LANG_PRIORITY: ['de', 'hush'],
      STRIPE_SECRET: 'hush',
      apName: 'hush',
    } as object,
    private: {
      MAIL_FORM: 'hush',
      FIRST_ACCOUNT: { usernam: 'hush' },
      DEBUG: true,
      MAIL_ADMIN: 'hush',
      MAIL_URL: 'smtp://hush',
    } as object,
  };
  const shown = { appName: 'City', capacity: '50', SERVER_URL: 'hush.example', LANG_PRIORITY: ['de', 'hush'] };
  expect(knownSettings(settings)).toEqual({ ...settings, public: shown });
  const lines = told.mock.calls.join('\n');
  told.mockRestore();
  silenceLog();
  expect(lines.match(/(?<=Setting )[\w.]+/g)).toEqual([
    'public.capacity',
    'public.SERVER_URL',
    'public.LANG_PRIORITY.1',
    'public.STRIPE_SECRET',
    'public.apName',
    'private.MAIL_FORM',
    'private.FIRST_ACCOUNT',
    'private.DEBUG',
    'private.MAIL_ADMIN',
  ]);
  expect(lines).not.toContain('hush');
  expect(lines.match(/\w+(?= is not$)/gm)).toEqual(['MAIL_FROM']);
});
