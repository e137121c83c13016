import { freeze } from 'immer';
import { storedRecord } from '#allowances.ts';
import type { Document, Fields } from '#platform/shared/documents.ts';
import { Failure } from '#platform/shared/failures.ts';
import { isRecord, valueAt } from '#platform/shared/filters.ts';
import { read } from '#platform/shared/wire.ts';
import { type Written, writeDocument } from './documents-written.ts';
import type { Row } from './driver.ts';
import { columnValue, type Layout, pathLiteral } from './schema.ts';
import { type HeavyList, withSharedItems } from './shared-items.ts';

/** Puts a value at a path of records that exist, sharing everything beside the path. */
function withValue<T>(record: T, keys: readonly string[], value: unknown): T {
  const [key, ...rest] = keys;
  if (key === undefined) return value as T;
  if (!isRecord(record) || !Object.hasOwn(record, key)) return record;
  return { ...record, [key]: withValue(record[key], rest, value) };
}

/**
 * How much text documents and their heavy branches took when they were read or written. A change beside a branch doesn't
 * write it again.
 */
const lengths = new WeakMap<object, number>();

function noteLength(value: unknown, length: number): void {
  if (typeof value === 'object' && value !== null) lengths.set(value, length);
}

const lengthOf = (value: unknown): number =>
  typeof value === 'object' && value !== null ? (lengths.get(value) ?? 0) : 0;

/**
 * Documents that hold a branch in its place, as a version has stored them for which it wasn't heavy. It moves to its column
 * with their next change: not before that has committed, and whatever other documents hold the same branch.
 */
const withBranchInPlace = new WeakSet<object>();

/** The letters of a document and, apart from them, its heavy lists: other documents may hold the same records. */
export interface Weight {
  readonly own: number;
  readonly lists: readonly HeavyList[];
}

export function weightOf(layout: Layout, document: Document): Weight {
  const lists = layout.heavy.flatMap(({ path }) => {
    const list = valueAt(document, path);
    return Array.isArray(list) ? [{ list, letters: lengthOf(list) }] : [];
  });
  return { own: lists.reduce((own, { letters }) => own - letters, lengthOf(document)), lists };
}

/** The document with the records of its heavy lists that others hold already. */
export function withSharedBranches(layout: Layout, document: Document, before?: Document): Document {
  let result = document;
  for (const { path, keys } of layout.heavy) {
    const branch = valueAt(document, path);
    const known = before && valueAt(before, path);
    const shared = known === branch ? branch : withSharedItems(branch, known);
    if (shared !== branch) result = withValue(result, keys, shared);
  }
  return result === document ? document : freeze(result, true);
}

/** Reads a row with all its columns. */
export function documentOf(layout: Layout, row: Row): Document {
  let document = read(row.doc as string) as Document;
  let size = (row.doc as string).length;
  let hasInPlace = false;
  layout.heavy.forEach(({ path, keys }, i) => {
    const branch = row[`heavy${i}`];
    // A version for which this branch wasn't heavy has stored it within the document.
    const isInPlace = (valueAt(document, path) ?? null) !== null;
    hasInPlace ||= isInPlace;
    if (isInPlace || typeof branch !== 'string') return;
    const value = withSharedItems(read(branch));
    noteLength(value, branch.length);
    document = withValue(document, keys, value);
    size += branch.length;
  });
  noteLength(document, size);
  if (hasInPlace) withBranchInPlace.add(document);
  return freeze(document, true);
}

/** Whether a path leads into this branch. The records of a list are part of it, too. */
const isWithin = (outer: string, inner: string) =>
  inner === outer || inner.startsWith(`${outer}.`) || inner.startsWith(`${outer}[]`);

/** Whether these fields hold nothing of the branch at this path. */
export function isLeftOut(path: string, fields: Fields = 'all'): boolean {
  if (fields === 'all') return false;
  if ('without' in fields) return fields.without.some(other => isWithin(other, path));
  return !fields.some(field => isWithin(field, path) || isWithin(path, field));
}

/** The lists that are read in parts, with the fields of their records that are asked for. */
function narrowedLists({ inParts }: Layout, fields: Fields): Map<string, string[]> {
  const lists = new Map<string, string[]>();
  if (fields === 'all' || 'without' in fields) return lists;
  for (const field of fields) {
    const [list = '', key] = field.split('[].');
    if (key && inParts.includes(list)) lists.set(list, [...(lists.get(list) ?? []), key]);
  }
  return lists;
}

/** Whether a document has to be read whole for these fields. */
export const needsWhole = (layout: Layout, fields: Fields = 'all'): boolean =>
  !layout.heavy.some(({ path }) => isLeftOut(path, fields)) && !narrowedLists(layout, fields).size;

/** Reads documents without what nobody asked for in the records of their lists. */
function narrowedDocument(lists: ReadonlyMap<string, readonly string[]>): string {
  let narrowed = 'whole';
  for (const [path, keys] of lists) {
    const list = `whole #> ${pathLiteral(path)}`;
    const wanted = `(SELECT coalesce(jsonb_object_agg(key, value), '{}') FROM jsonb_each(item) WHERE key = ANY(${pathLiteral(keys.join('.'))}))`;
    const items = `(SELECT coalesce(jsonb_agg(${wanted}), '[]') FROM jsonb_array_elements(${list}) AS item WHERE jsonb_typeof(item) = 'object')`;
    const value = `CASE jsonb_typeof(${list}) WHEN 'array' THEN ${items} ELSE coalesce(${list}, 'null') END`;
    narrowed = `jsonb_set(${narrowed}, ${pathLiteral(path)}, ${value}, false)`;
  }
  return `(SELECT ${narrowed}::text FROM (SELECT doc::jsonb AS whole OFFSET 0) AS parsed) AS doc`;
}

/** The columns to read; the document has null in the places of heavy branches that the fields leave out. */
export function documentColumns(layout: Layout, fields: Fields = 'all', isEmbedded = false): string {
  // With the database inside this process, leaving fields out would only take longer.
  const lists = isEmbedded ? undefined : narrowedLists(layout, fields);
  return [
    lists?.size ? narrowedDocument(lists) : 'doc',
    ...layout.heavy.flatMap(({ path, column }, i) => (isLeftOut(path, fields) ? [] : `${column} AS heavy${i}`)),
  ].join(', ');
}

/**
 * The columns that differ between two states of a document, with their values, and the letters by which the document is
 * longer. `writeBranch` writes the heavy ones.
 */
export function changedColumns(
  layout: Layout,
  document: Document,
  before?: Document,
  writeBranch = (branch: unknown): Written => writeDocument(branch, 1),
): { columns: { column: string; type: string; value: unknown }[]; growth: number } {
  const columns: { column: string; type: string; value: unknown }[] = [];
  const long: typeof columns = [];
  let size = 0;
  let light = document;
  for (const { path, keys, column } of layout.heavy) {
    const branch = valueAt(document, path);
    if (branch !== undefined) light = withValue(light, keys, null);
    if (before && valueAt(before, path) === branch && !withBranchInPlace.has(before)) {
      size += lengthOf(branch);
      continue;
    }
    const written = branch === undefined ? undefined : writeBranch(branch);
    size += written?.letters ?? 0;
    noteLength(branch, written?.letters ?? 0);
    long.push({ column, type: 'json', value: written?.text ?? null });
  }
  const doc = writeDocument(light);
  columns.push({ column: 'doc', type: 'json', value: doc.text });
  size += doc.letters;
  if (size > storedRecord) throw new Failure(413, 'This is longer than one record may be');
  noteLength(document, size);
  if (layout.measured) columns.push({ column: 'letters', type: 'int', value: size });
  for (const [path, { column, list }] of layout.columns) {
    const value = columnValue(document, path, list);
    if (before && String(columnValue(before, path, list)) === String(value)) continue;
    columns.push({ column, type: list ? 'text[]' : 'text', value });
  }
  // The driver would copy a long value once more to put others behind it.
  return { columns: [...columns, ...long], growth: Math.max(0, size - lengthOf(before)) };
}
