import { isSame } from '#platform/shared/changes.ts';

/** The group's record with these fields of the team's own; the team's very own record when it has all that already. */
export function taken<T extends object>(mine: T, groups: T, own: readonly string[] = []): T {
  const next = { ...groups } as Record<string, unknown>;
  for (const name of own) {
    if (name in mine) next[name] = Reflect.get(mine, name);
    else delete next[name];
  }
  // Stores and pushes order the keys each in their own way.
  const names = Object.keys(next);
  const hasAll = names.length === Object.keys(mine).length;
  return hasAll && names.every(name => isSame(next[name], Reflect.get(mine, name))) ? mine : (next as T);
}
