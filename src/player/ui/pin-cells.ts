export interface Cells {
  values: readonly string[];
  /** The cell that has the focus. */
  at: number;
  /** The last typed character wasn't taken. */
  isRefused?: boolean;
}

export const isFull = ({ values }: Cells): boolean => values.every(Boolean);

const emptied = (values: readonly string[], at: number) => values.map((value, i) => (i === at ? '' : value));

/**
 * The cells after a text was typed or pasted into one: each character fills a cell and goes on to the next. Whoever
 * types into the first cell of a full row begins anew, and an empty row begins at its first cell, wherever it was
 * tapped.
 */
export function typeInto(cells: Cells, typed: string, accepts: (character: string) => boolean): Cells {
  const { values } = cells;
  const at = values.some(Boolean) ? cells.at : 0;
  const characters = [...typed.replace(/\s/g, '')].slice(0, values.length);
  if (!characters.length || !characters.every(accepts)) {
    return { values: typed.length > 1 ? emptied(values, at) : values, at, isRefused: true };
  }
  const end = Math.min(at + characters.length, values.length);
  const before = at === 0 && isFull(cells) ? values.map(() => '') : values;
  return {
    values: before.map((value, i) => (i >= at && i < end ? (characters[i - at] ?? value) : value)),
    at: Math.min(end, values.length - 1),
  };
}

/**
 * What was typed into a cell, where the keyboard tells of no keys: the cell's old character may stand beside the new one. A
 * whole word that the keyboard has put there begins with the same letter as a rule.
 */
export const typedBeside = (before: string, content: string): string =>
  [...content].length === 2 ? content.replace(before, '') : content;

/** Empties the cell, or the one before when there is nothing in it. */
export function eraseFrom({ values, at }: Cells): Cells {
  const last = values[at] ? at : Math.max(at - 1, 0);
  return { values: emptied(values, last), at: last };
}
