import { autorun } from 'mobx';
import { expect, test } from 'vitest';
import { eventually } from '#tests/support/eventually.ts';
import { findText, loadTexts } from './texts-on-demand.ts';

test('a browser loads the texts that its interface reads; until another language has arrived, the last one stays', async () => {
  await loadTexts('en');
  expect(findText('en', 'close')).toBe('Close');
  expect(findText('en', 'admin_change_saved')).toBeUndefined();

  const seen: (string | undefined)[] = [];
  const stop = autorun(() => seen.push(findText('nl', 'close')));
  await eventually(() => expect(seen).toEqual(['Close', 'Sluiten']));
  stop();

  await loadTexts('nl', 'office');
  expect(findText('nl', 'admin_change_saved')).toBe('Opgeslagen');
  // The texts of a language come in several files: none shows before all are there.
  const pairs = new Set<string>();
  const stopPairs = autorun(() => pairs.add(`${findText('de', 'close')}, ${findText('de', 'admin_change_saved')}`));
  await eventually(() => expect([...pairs]).toEqual(['Sluiten, Opgeslagen', 'Schließen, Gespeichert']));
  stopPairs();
  await loadTexts('fr');
  expect(findText('fr', 'admin_change_saved')).toBeUndefined();

  // This screen stands already, and shows texts of a language that isn't the interface's.
  let subject: string | undefined;
  const stopSubject = autorun(() => {
    subject = findText('es', 'endgame_mail_subject');
  });
  await loadTexts('nl', 'server');
  await eventually(() => expect(subject).toBe('Tu juego: __what__'));
  stopSubject();
});
