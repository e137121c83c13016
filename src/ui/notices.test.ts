import { expect, test } from 'vitest';
import { notices, noticesAtOnce, showNotice } from './notices.ts';

test('a message to thirty teams leaves its failures to be read, and only the newest of its successes', () => {
  const said = Array.from({ length: 30 }, (_, i) => `Team ${i + 1}`);
  for (const message of said) showNotice({ kind: message === 'Team 3' ? 'error' : 'success', message, options: {} });
  expect(notices.map(({ message }) => message)).toEqual(['Team 3', ...said.slice(1 - noticesAtOnce)]);
});
