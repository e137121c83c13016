import type { Document, Filter, FindOptions } from '#platform/shared/documents.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { keyOf, longKeyLength } from './keys.ts';
import { jsonAt, type Layout } from './schema.ts';

/** Collects the values of a statement and gives each its place. */
export class Values {
  readonly list: unknown[] = [];
  add(value: unknown, type: string): string {
    this.list.push(value);
    return `$${this.list.length}::${type}`;
  }
}

/** The filter in SQL. It means the same as `matches` does in memory: the shared cases hold both to it. */
export function where(layout: Layout, filter: Filter<Document>, values: Values): string {
  const parts = Object.entries(filter as Record<string, unknown>).map(([path, condition]) => {
    if (path === 'or' || path === 'and') {
      const branches = (condition as Filter<Document>[]).map(branch => where(layout, branch, values));
      if (path === 'or') return branches.length ? `(${branches.join(' OR ')})` : 'false';
      return branches.join(' AND ') || 'true';
    }
    const tests = isRecord(condition) ? Object.entries(condition) : [['is', condition] as const];
    return tests.map(([test, wanted]) => conditionFor(layout, path, test, wanted, values)).join(' AND ');
  });
  return parts.join(' AND ') || 'true';
}

const comparisons: Record<string, string> = { gt: '>', gte: '>=', lt: '<', lte: '<=' };

function conditionFor(layout: Layout, path: string, test: string, wanted: unknown, values: Values): string {
  if (path === '_id' && test === 'is' && typeof wanted === 'string') return `_id = ${values.add(wanted, 'text')}`;
  if (path === '_id' && test === 'in') {
    const ids = (wanted as unknown[]).filter(one => typeof one === 'string');
    return `_id = ANY(${values.add(ids, 'text[]')})`;
  }
  const comparison = comparisons[test];
  if (path === '_id' && comparison && typeof wanted === 'string')
    return `_id ${comparison} ${values.add(wanted, 'text')}`;
  if (test === 'has') return `${keysAt(layout, path)} @> ARRAY[${values.add(keyOf(wanted), 'text')}]`;
  if (test === 'first') return `(${keysAt(layout, path)})[1] = ${values.add(keyOf(wanted), 'text')}`;
  if (test === 'contains') {
    const json = jsonAt(layout, path);
    return `(json_typeof(${json}) = 'string' AND strpos(${json} #>> '{}', ${values.add(wanted, 'text')}) > 0)`;
  }
  const key = keyAt(layout, path);
  if (test === 'is') return wanted === null ? `${key} IS NULL` : `${key} = ${values.add(keyOf(wanted), 'text')}`;
  // This form uses an index, which the general one can't.
  if (test === 'not' && wanted === null) return `${key} IS NOT NULL`;
  if (test === 'not') return `${key} IS DISTINCT FROM ${values.add(keyOf(wanted), 'text')}`;
  if (test === 'in') {
    const keys = (wanted as unknown[]).map(keyOf);
    const some = `${key} = ANY(${values.add(
      keys.filter(one => one !== null),
      'text[]',
    )})`;
    return keys.includes(null) ? `(${some} OR ${key} IS NULL)` : some;
  }
  const limit = keyOf(wanted) ?? '0';
  const kind = Number(limit[0]);
  // Numbers, dates and texts have an order of their own and none with each other.
  if (kind < 3) return 'false';
  const side = test.startsWith('g') ? `${key} < '${kind + 1}'` : `${key} >= '${kind}'`;
  return `(${key} ${comparison} ${values.add(limit, 'text')} AND ${side})`;
}

const searched = ({ columns, unfilled }: Layout, path: string) => (unfilled.has(path) ? undefined : columns.get(path));

function keyAt(layout: Layout, path: string): string {
  if (path === '_id') return `('5' || _id) COLLATE "C"`;
  const column = searched(layout, path);
  return column && !column.list ? column.column : `value_key(${jsonAt(layout, path)}) COLLATE "C"`;
}

/** The SQL by which values are sorted. The key of a long text has only its beginning, so the whole text counts there. */
function sortKeyAt(layout: Layout, path: string): string {
  const key = keyAt(layout, path);
  const text = `'5' || (${jsonAt(layout, path)} #>> '{}')`;
  return `CASE WHEN length(${key}) = ${longKeyLength} THEN ${text} ELSE ${key} END`;
}

function keysAt(layout: Layout, path: string): string {
  const column = searched(layout, path);
  return column?.list ? column.column : `value_keys(${jsonAt(layout, path)})`;
}

export function orderBy(layout: Layout, sort: FindOptions<Document>['sort']): string {
  const parts = Object.entries((sort ?? {}) as Record<string, 1 | -1>).map(([path, direction]) => {
    const key = path === '_id' ? path : `coalesce(${sortKeyAt(layout, path)}, '0') COLLATE "C"`;
    return `${key} ${direction < 0 ? 'DESC' : 'ASC'}`;
  });
  return ` ORDER BY ${[...parts, '_id'].join(', ')}`;
}
