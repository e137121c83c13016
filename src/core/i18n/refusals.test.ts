/*
 * Follows refusals from where they arise to the words on a screen set to German or Dutch. The
 * tests share one i18n, so each sets its language first and clears it at the end.
 */
import { expect, test } from 'vitest';
import { Failure } from '#platform/shared/failures.ts';
import { checkFile } from '#platform/shared/file-limits.ts';
import { i18n } from './i18n.ts';
import { refused, told, whyFailed } from './refusals.ts';

const actionType = { text: 'admin_gametype_actions_checkproperty' } as const;

// The second case lets told build its reason in the language of that moment, hence the loose
// /Hafen/. The third is a plain string, which stays untranslated.
test.each([
  [told('admin_gametype_triggers_name_taken', {}, 'Taken'), 'Taken', /^Es gibt schon einen Trigger/],
  [
    told('admin_gametype_properties_remove_error', { eventName: 'Hafen', actionType }),
    /Hafen/,
    /Hafen.*Eigenschaft prüfen|Eigenschaft prüfen.*Hafen/,
  ],
  ['Not yours', 'Not yours', /^Not yours$/],
])('a screen tells %j in its own language, and other callers read the reason', (why, reason, shown) => {
  const failure = refused(302, why);
  // The clone stands for details that travelled as data; a function among them would throw here.
  const received = new Failure(failure.code, failure.reason, structuredClone(failure.details));
  i18n.setLanguage('de');
  expect([received.reason, whyFailed(received)]).toEqual([expect.stringMatching(reason), expect.stringMatching(shown)]);
  i18n.setLanguage(undefined);
});

test('what the platform and browsers refuse is told in the language of the screen, too', () => {
  // Size 0 is within maxBytes 1, so it is emptiness that causes the refusal, not size.
  const emptyFile = () => checkFile({ maxBytes: 1 }, { type: 'image/png', size: 0 });
  i18n.setLanguage('nl');
  expect(whyFailed(thrownBy(emptyFile))).toMatch(/^Dit bestand is leeg/);
  // A TypeError is no Failure with details, so whyFailed goes by its message and finds
  // connection_error.
  expect(whyFailed(new TypeError('Failed to fetch'))).toMatch(/verbinding/);
  i18n.setLanguage(undefined);
});

function thrownBy(work: () => void): unknown {
  try {
    work();
  } catch (error) {
    return error;
  }
}
