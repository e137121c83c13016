import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { activeEvent, selectedLangs } from './editor-state.ts';

/** Begins anew with the first of these languages and without an open trigger. */
export function startEditing(languages: readonly string[]): void {
  clientState.set(selectedLangs, languages);
  clientState.set(editingLang, languages[0]);
  clientState.set(activeEvent, undefined);
}
