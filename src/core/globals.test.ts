/*
 * Checks where `globals` gets its changeable values: settings are read at each access, a
 * customer's languages go before the deployment's, and defaults fill what is missing.
 */
import { autorun } from 'mobx';
import { afterEach, expect, test } from 'vitest';
import { type Running, runWith } from '#platform/shared/running.ts';
import { providePublicSettings } from '#platform/shared/settings.ts';
import { deploymentLanguages, globals, setPlayerLanguages } from './globals.ts';
import { translatePrioritized } from './languages.ts';

// Both the customer's languages and the settings provider outlive a test, so they are cleared for
// the next one.
afterEach(() => {
  setPlayerLanguages();
  providePublicSettings(() => ({}));
});

test('the deployment chooses accuracy and languages; without settings there are defaults', () => {
  expect(globals.MIN_ACCURACY).toBe(150);
  expect(globals.AVAILABLE_LANGUAGES[0]).toBe('en');
  providePublicSettings(() => ({ minAccuracy: 40, LANG_PRIORITY: ['nl', 'fr'] }));
  expect(globals.MIN_ACCURACY).toBe(40);
  expect(globals.AVAILABLE_LANGUAGES).toEqual(['nl', 'fr']);
});

test('a server goes by its own settings, whichever others run beside it', () => {
  const running = { onServer: true, settings: { LANG_PRIORITY: ['nl', 'en'], VERBOSE: true } } as unknown as Running;
  expect(runWith(running, () => [translatePrioritized({ en: 'Park', nl: 'Plantsoen' }), globals.VERBOSE])).toEqual([
    'Plantsoen',
    true,
  ]);
  // Outside `runWith` the server's own settings no longer count, and the default is back.
  expect(globals.VERBOSE).toBe(false);
});

test("a customer's languages reach open screens, end with the login and leave the deployment's list alone", () => {
  providePublicSettings(() => ({ LANG_PRIORITY: ['nl', 'en'] }));
  const seen: string[] = [];
  // `autorun` notes the list at once and again at each change, hence three entries. The empty list
  // given later counts as no customer languages.
  const stop = autorun(() => seen.push(globals.AVAILABLE_LANGUAGES.join()));
  setPlayerLanguages(['fr']);
  expect(deploymentLanguages()).toEqual(['nl', 'en']);
  setPlayerLanguages([]);
  stop();
  expect(seen).toEqual(['nl,en', 'fr', 'nl,en']);
});
