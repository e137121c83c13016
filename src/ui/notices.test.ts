import { expect, test, vi } from 'vitest';
import { asTyped } from '#core/typed-text.ts';
import { closeReadSuccesses, notices, noticesAtOnce, showNotice } from './notices.ts';

test('of thirty notices, after a message to as many teams or a time in a pocket, failures and the newest stay', () => {
  const said = Array.from({ length: 30 }, (_, i) => asTyped(`Team ${i + 1}`));
  const kinds = ['success', 'info', 'error', 'warning'] as const;
  for (const [i, message] of said.entries())
    showNotice({ kind: kinds[i < 4 ? i : i % 2] ?? 'info', message, options: {} });
  expect(notices.map(({ message }) => message)).toEqual(['Team 3', ...said.slice(1 - noticesAtOnce)]);
});

test('another page shows what was said on the way to it and what went wrong, and no success that was read before', () => {
  notices.clear();
  vi.useFakeTimers({ toFake: ['performance'] });
  showNotice({ kind: 'success', message: asTyped('Saved'), options: {} });
  showNotice({ kind: 'error', message: asTyped('Too large'), options: {} });
  vi.advanceTimersByTime(2000);
  showNotice({ kind: 'success', message: asTyped('Made'), options: {} });
  closeReadSuccesses();
  expect(notices.map(({ message }) => message)).toEqual(['Too large', 'Made']);
  vi.useRealTimers();
});
