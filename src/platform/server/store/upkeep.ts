import type { Driver } from './driver.ts';
import { signOfList } from './keys.ts';

/**
 * What servers keep up with each change: the searched columns, and what `keepUp` names. An older release that runs again
 * for a while doesn't know the newest of them. So each start notes in the database what its server keeps up, and sets
 * right what the server that started before it didn't.
 */
const others = new Map<string, () => unknown>();

/**
 * Names something that every change of documents keeps up by hooks. `setRight` runs after servers that don't know it may
 * have written, while games go on, and maybe twice.
 */
export function keepUp(name: string, setRight: () => unknown): void {
  others.set(name, setRight);
}

export const setRight = (name: string): unknown => others.get(name)?.();

export const keptUp = (): string[] => [...others.keys()];

export const nameOfColumn = (collection: string, path: string): string => `${collection}.${path}`;

/** What the server that started last keeps up; nothing where that one made no list. */
export async function keptUpBefore(driver: Driver): Promise<ReadonlySet<string> | undefined> {
  const [found] = await driver.query(
    `SELECT obj_description(oid, 'pg_proc') AS list FROM pg_proc
     WHERE proname = 'value_keys' AND pronamespace = current_schema()::regnamespace AND strpos(prosrc, $1) > 0`,
    [signOfList],
  );
  return found && new Set(String(found.list).split('\n'));
}

export const noteKeptUp = (names: readonly string[]): string =>
  `COMMENT ON FUNCTION value_keys(json) IS '${names.join('\n').replaceAll("'", "''")}'`;
