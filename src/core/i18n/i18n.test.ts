/*
 * Tests of the lookup in `i18n.ts`: which language wins, how values fill a text, what a missing
 * text gives, and how observers and a store of one's own take part. They share that module's one
 * current language.
 */
import { autorun } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';
import { bindLanguage, i18n } from './i18n.ts';

// Without this reset, the language set in one test would carry over into the next.
afterEach(() => i18n.setLanguage(undefined));

test('the language is the value `lng`, else the one given, else the current one, else English', () => {
  expect(i18n.__('close')).toBe('Close');
  i18n.setLanguage('nl');
  expect(i18n.__('close')).toBe('Sluiten');
  expect(i18n.__('close', {}, 'fr')).toBe('Fermer');
  // `lng` among the values beats the language argument.
  expect(i18n.__('close', { lng: 'de' }, 'fr')).toBe('Schließen');
  // An unknown code goes straight to English, not to the current `nl`, which would give `Sluiten`.
  expect(i18n.__('close', {}, 'gr')).toBe('Close');
});

test('values fill their places as they are, one after the other', () => {
  const text = (current: string, max: number) =>
    i18n.__('new_player_onboarding_intro_capacity_text_t', { current, max });
  // As a plain replacement string, `$&` would put the matched placeholder back; the lookup passes
  // a function to prevent that.
  expect(text('$&', 5)).toBe('Teams: $& of 5');
  // `current` is filled first and brings in a second `__max__`, which the next round then replaces
  // as well.
  expect(text('__max__', 5)).toBe('Teams: 5 of 5');
});

test('a text that the language lacks is empty, whatever the values', () => {
  // There is no fallback to English here, and filling values into an empty text leaves it empty.
  expect(i18n.__('admin_push_progress', { complete: 1, total: 2 }, 'fr')).toBe('');
});

test('a theme without a wording of its own shows the plain text', () => {
  // The prefixed key is tried first and finds nothing, so the second key supplies the text.
  expect(i18n.variant('kids_', 'new_player_onboarding_new_team_button_text', { name: 'Fox' })).toBe('Continue as Fox');
});

test('open screens follow the language, and only when it changes', () => {
  const seen: string[] = [];
  const stop = autorun(() => seen.push(i18n.__('continue')));
  i18n.setLanguage('es');
  // The same language again is not stored, so `autorun` adds no third entry.
  i18n.setLanguage('es');
  stop();
  expect(seen).toEqual(['Continue', 'Continuar']);
});

// This test has to stay last: `bindLanguage` has no undo, and the reset afterwards only reaches
// the mock, so later tests would read `it`.
test('the language can be kept elsewhere', () => {
  const kept = { get: () => 'it', set: vi.fn() };
  bindLanguage(kept);
  expect(i18n.__('close')).toBe('Chiudi');
  // `set` is a mock that stores nothing, so `get` still says `it` and this call changes nothing.
  i18n.setLanguage('it');
  expect(kept.set).not.toHaveBeenCalled();
  i18n.setLanguage('pt');
  expect(kept.set).toHaveBeenCalledWith('pt');
});
