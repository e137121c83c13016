/*
 * Checks the way of the mail's settings from the store to the form and back: how missing, old or
 * oddly written values are shown, what a change of receivers resets, and which texts a save sends.
 */
import { expect, test } from 'vitest';
import type { GameTypeSettings } from '#model/content/game-types.ts';
import { type EmailValues, mailToLangs, recordOf, setDepValues, valuesOf } from './email-values.ts';

/**
 * The capital in the address matters: the last test stores it in another case.
 */
const senders = { emails: ['default', 'Info@harbour.example'], name: 'Harbour Tours' };
/**
 * The order in which the tables below list their expectations: photos, scores, time.
 */
const choicesOf = (values: Pick<EmailValues, 'gameTypeSendPhotos' | 'gameTypeSendScores' | 'gameTypeSendScoresOn'>) => [
  values.gameTypeSendPhotos,
  values.gameTypeSendScores,
  values.gameTypeSendScoresOn,
];

// A missing setting gets the first open choice, 'None' matches once in lower case, and unknown
// words such as 'team' and 'always' become 'own' and 'both'.
test.each<[GameTypeSettings, boolean, string[]]>([
  [{}, true, ['all', 'all', 'both']],
  [{}, false, ['all', 'none', 'both']],
  [{ gameTypeSendPhotos: 'None', gameTypeSendScoresOn: 'game-end' }, true, ['none', 'all', 'game-end']],
  [{ gameTypeSendPhotos: 'team', gameTypeSendScoresOn: 'always' }, true, ['own', 'all', 'both']],
])('settings %o, with a ranking: %s, show as %o', (settings, hasRanking, shown) => {
  expect(choicesOf(valuesOf(settings, senders, hasRanking))).toEqual(shown);
});

// For fixed addresses 'both' and 'game-end' are closed, which leaves 'archive-group' as the first
// open time.
test.each<[EmailValues['gameTypeSendScoresTo'], boolean, string[]]>([
  ['participants', true, ['all', 'all', 'both']],
  ['fixed', true, ['all', 'all', 'archive-group']],
  ['fixed', false, ['all', 'none', 'archive-group']],
])('a mail to %s, with a ranking: %s, begins with %o', (gameTypeSendScoresTo, hasRanking, first) => {
  expect(choicesOf(setDepValues({ gameTypeSendScoresTo }, hasRanking))).toEqual(first);
});

test('a save sends the languages of the game type, and no address that was taken away again', () => {
  const stored = { gameTypeSendScoresFromEmail: 'info@HARBOUR.example', gameTypeSendScoresSubject: { en: 'Yours' } };
  // One list of each kind: valid, emptied, not an address, and valid in a language that isn't
  // saved.
  const values = {
    ...valuesOf(stored, senders, true),
    gameTypeSendScoresToAddress: { en: 'a@b.example, c@d.example', nl: '', de: 'nobody', fr: 'e@f.example' },
  };
  // 'nobody' stays, since only blank lists are dropped here. The sender comes back in the spelling
  // of `senders`.
  expect(recordOf(values, ['en', 'nl', 'de'])).toMatchObject({
    gameTypeSendScoresFromName: 'Harbour Tours',
    gameTypeSendScoresFromEmail: 'Info@harbour.example',
    gameTypeSendScoresSubject: { en: 'Yours' },
    gameTypeSendScoresToAddress: { en: 'a@b.example, c@d.example', de: 'nobody' },
  });
  // Takes the unfiltered values, so 'fr' counts although the save leaves it out.
  expect(mailToLangs(values.gameTypeSendScoresToAddress)).toEqual(['en', 'fr']);
});
