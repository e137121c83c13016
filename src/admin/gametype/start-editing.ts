import { useEffect } from 'react';
import type { GameType } from '#model/content/game-types.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { activeAction, activeEvent, selectedLangs } from './editor-state.ts';
import { languagesOf } from './game-type-values.ts';

/** Lets the editors begin anew with the first of these languages and without an open trigger. */
export function startEditing(languages: readonly string[]): void {
  clientState.set(selectedLangs, languages);
  clientState.set(editingLang, languages[0]);
  clientState.set(activeEvent, undefined);
  clientState.set(activeAction, undefined);
}

/**
 * Lets the editors of a game type's page write in its languages. Others may change those meanwhile: a save would lose
 * the texts in a language that the page doesn't know. Call it outside the tabs, whose effects end while they are hidden.
 */
export function useEditing(gameType: GameType | undefined): void {
  const languages = languagesOf(gameType);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, when the page opens.
  useEffect(() => void startEditing(languages), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list counts by its value.
  useEffect(() => {
    clientState.set(selectedLangs, languages);
    if (!languages.includes(clientState.get(editingLang) ?? '')) clientState.set(editingLang, languages[0]);
  }, [languages.join()]);
}
