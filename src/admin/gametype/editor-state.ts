import { stateKey } from '#platform/client/state.ts';

// State that the editors on a game type's page share, beside the language that they edit.

/** The languages in which the editors save texts: the languages of the stored game type. */
export const selectedLangs = stateKey<readonly string[]>('selectedLangs', { initial: [] });
/** The trigger that is open: its actions are listed. */
export const activeEvent = stateKey<string>('activeEvent');
/** The name under which the form of a new trigger or property keeps unsaved changes. */
export const newElement = (kind: 'trigger' | 'property', gameTypeId = ''): string => `new ${kind} ${gameTypeId}`;

/** The action that is open in the list of that trigger. */
export const activeAction = stateKey<string>('activeAction');
