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

/** The drafts as this tab has last read or written them. Any other one has come from another tab since. */
const own = new Map<string, Draft>();

/** Whether a form of this name has unsaved changes in this tab. */
export const hasDraft = (about: string): boolean =>
  computed(() => {
    const draft = clientState.get(draftOf(about));
    return draft !== undefined && draft === own.get(about);
  }).get();

/** Whether another tab has written the draft since this one has read it. */
export function isOfOtherTab(about: string): boolean {
  clientState.follow(draftOf(about));
  const draft = clientState.get(draftOf(about));
  return draft !== undefined && draft !== own.get(about);
}

export function readDraft<Values = object>(about: string): (Draft<Values> & { files: Files }) | undefined {
  clientState.follow(draftOf(about));
  const draft = clientState.get(draftOf<Values>(about));
  if (draft) own.set(about, draft as Draft);
  return draft && { ...draft, files: files.get(draft) ?? {} };
}

export function keepDraft(about: string, draft: Draft, chosen: Files): void {
  // The last forms of somebody who has signed out are still on the page for a moment.
  if (!pageClient().userId) return;
  own.set(about, draft);
  clientState.set(draftOf(about), draft);
  // An equal one stays the one that it was.
  const kept = clientState.get(draftOf(about)) ?? draft;
  own.set(about, kept);
  files.set(kept, chosen);
  note(about, true);
}

/**
 * Writes this tab's draft again where none is kept: another tab has written over it and saved its own since, or both have
 * written at one moment, of which the browser may keep one alone.
 */
export function keepLostDraft(about: string): void {
  const draft = own.get(about);
  if (!draft || clientState.isKept(draftOf(about))) return;
  clientState.follow(draftOf(about));
  clientState.follow(names);
  keepDraft(about, draft, files.get(draft) ?? {});
}

/** Forgets the draft that this tab has read or written: words that another tab has kept since stay. */
export function dropDraft(about: string): void {
  if (!own.has(about)) return;
  const isOthers = isOfOtherTab(about);
  own.delete(about);
  if (isOthers) return;
  clientState.set(draftOf(about), undefined);
  note(about, false);
}
