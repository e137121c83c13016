import { expect, test } from 'vitest';
import { i18n } from '#core/i18n/i18n.ts';
import type { Console } from '../console.ts';
import { speakGroupLanguage } from './follow-group.ts';

test('the console speaks the language of its group, and whoever leaves it their own again', () => {
  i18n.setLanguage('fr');
  const leave = speakGroupLanguage({ foundGroup: { groupLanguages: ['de'] } } as Console);
  expect(i18n.getLanguage()).toBe('de');
  leave();
  expect(i18n.getLanguage()).toBe('fr');
});
