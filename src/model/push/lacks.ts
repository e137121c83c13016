import { type PushedKind, pushedKinds } from './worker-jobs.ts';

/** The names of fields in which a copy of a game is older than its game type. */
export type Lacks = Partial<Record<PushedKind, string[]>>;

/** Stands among those names for elements that are new or gone: they go along with every push of their kind. */
export const wholeParts = '_id';

export const hasAny = (lacks: Lacks): boolean => Object.values(lacks).some(names => names.length > 0);

/** The fields that several copies lack together. */
export function allLacks(some: readonly Lacks[]): Lacks {
  const all = pushedKinds.map(kind => [kind, [...new Set(some.flatMap(lacks => lacks[kind] ?? []))]] as const);
  return Object.fromEntries(all.filter(([, names]) => names.length));
}
