import { computed } from 'mobx';
import { clientState, pageClient } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';

/** A choice since the last save: a new file, to have none any more, or nothing. */
export type FileChoice = File | 'REMOVE' | undefined;
export type Files = Readonly<Record<string, FileChoice>>;

/** The unsaved changes of a form. */
export interface Draft<Values = object> {
  typed: Values;
  /** The stored values from which the form began. */
  before: Values;
}

/** The state that holds a draft as long as the login lasts: a sign-out forgets it. */
const draftOf = <Values = object>(about: string) => stateKey<Draft<Values>>(`draft ${about}`, { keep: 'login' });

/** The names of all drafts: lists find theirs among these few. */
const names = stateKey<readonly string[]>('drafts', { keep: 'login', initial: [] });
export const draftNames = (): readonly string[] => clientState.get(names);

function note(about: string, isThere: boolean): void {
  if (draftNames().includes(about) === isThere) return;
  clientState.follow(names);
  const others = draftNames().filter(name => name !== about);
  clientState.set(names, isThere ? [...others, about] : others);
}

/** A browser keeps no files across a reload. They go with the draft that they belong to. */
const files = new WeakMap<object, Files>();

/** Whether a form of this name has unsaved changes. */
export const hasDraft = (about: string): boolean => computed(() => clientState.get(draftOf(about)) !== undefined).get();

export function readDraft<Values = object>(about: string): (Draft<Values> & { files: Files }) | undefined {
  clientState.follow(draftOf(about));
  const draft = clientState.get(draftOf<Values>(about));
  return draft && { ...draft, files: files.get(draft) ?? {} };
}

export function keepDraft(about: string, draft: Draft, chosen: Files): void {
  // The last forms of somebody who has signed out are still on the page for a moment.
  if (!pageClient().userId) return;
  clientState.set(draftOf(about), draft);
  const kept = clientState.get(draftOf(about));
  if (kept) files.set(kept, chosen);
  note(about, true);
}

export function dropDraft(about: string): void {
  clientState.set(draftOf(about), undefined);
  note(about, false);
}
