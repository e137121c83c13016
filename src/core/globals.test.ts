import { autorun } from 'mobx';
import { afterEach, expect, test } from 'vitest';
import { configureGlobals, deploymentLanguages, globals, setPlayerLanguages } from './globals.ts';

afterEach(() => {
  setPlayerLanguages();
  configureGlobals({});
});

test('the deployment chooses accuracy and languages; without settings there are defaults', () => {
  expect(globals.MIN_ACCURACY).toBe(150);
  expect(globals.AVAILABLE_LANGUAGES[0]).toBe('en');
  configureGlobals({ minAccuracy: 40, LANG_PRIORITY: ['nl', 'fr'] });
  expect(globals.MIN_ACCURACY).toBe(40);
  expect(globals.AVAILABLE_LANGUAGES).toEqual(['nl', 'fr']);
});

test("a customer's languages reach open screens, end with the login and leave the deployment's list alone", () => {
  configureGlobals({ LANG_PRIORITY: ['nl', 'en'] });
  const seen: string[] = [];
  const stop = autorun(() => seen.push(globals.AVAILABLE_LANGUAGES.join()));
  setPlayerLanguages(['fr']);
  expect(deploymentLanguages()).toEqual(['nl', 'en']);
  setPlayerLanguages([]);
  stop();
  expect(seen).toEqual(['nl,en', 'fr', 'nl,en']);
});
