import { isDraft, original } from 'immer';

/**
 * Finds a record of a list by a key: the first that has it. A list that stands never changes, so it is gone through
 * once; through one that a turn may change it would take a hundred times longer, and keys don't change in a turn.
 */
const finder = <T extends object>(keyOf: (record: T) => string | undefined) => {
  const known = new WeakMap<readonly object[], ReadonlyMap<string | undefined, number>>();
  return <R extends T>(records: readonly R[], key: string | undefined): R | undefined => {
    const before: readonly T[] = isDraft(records) ? original(records as never) : records;
    let places = known.get(before);
    if (!places) {
      places = new Map(before.map((record, i) => [keyOf(record), i] as const).reverse());
      known.set(before, places);
    }
    return key === undefined ? undefined : records[places.get(key) ?? -1];
  };
};

export const withId = finder<{ _id: string }>(({ _id }) => _id);

/** The action with which a trigger's chain begins. */
export const firstOfChain = finder<{ gameTypeEventId: string; seq: number }>(({ gameTypeEventId, seq }) =>
  seq === 0 ? gameTypeEventId : undefined,
);
