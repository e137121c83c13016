import { people, type Who } from './people.ts';

/** Who is refused by an operation that all others of its row may call with these arguments. */
export interface Refusal {
  args: readonly unknown[];
  refused: Partial<Record<Who, readonly [code: number | string, reason: string]>>;
}

/** A row for each operation: the table of wrong callers. Each family keeps its rows in a `….refusals.ts` file. */
export type Refusals = Record<string, Refusal | readonly Refusal[]>;

/** The same refusal for several people. */
export const to = (
  whom: readonly Who[],
  code: number | string,
  reason: string,
): Partial<Record<Who, readonly [number | string, string]>> =>
  Object.fromEntries(whom.map(who => [who, [code, reason]]));

/** Everybody but these. */
export const allBut = (...allowed: readonly Who[]): Who[] =>
  (Object.keys(people) as Who[]).filter(who => !allowed.includes(who));
