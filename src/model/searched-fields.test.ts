import { type ESTree, parseAst, Visitor } from 'vite';
import { expect, test } from 'vitest';
import './all.server.ts';
import { allCollections, type CollectionInfo } from '#platform/shared/collection.ts';

const sources = import.meta.glob<string>(['../**/*.ts', '!../**/*.test.ts', '!../**/testing/**'], {
  eager: true,
  query: '?raw',
  import: 'default',
});

/** Collections that authors and the office write: few for each customer, however many groups play and guests book. */
const few = [
  ...['GameTypes', 'GameTypeEvents', 'GameTypeEventActions', 'GameTypeProperties', 'Themes', 'ARItems', 'Icons'],
  ...['Games', 'Settings', 'GameSettings', 'Integrations', 'BillingTags', 'WorkerJobs', 'DailyUse'],
  ...['Purchases', 'Invoices', 'InvoiceDetails', 'partitions', 'stored changes', 'mail paces'],
];
const growing = new Map(allCollections().flatMap(one => (few.includes(one.name) ? [] : [[one.name, one]])));

const searches = ['find', 'findOne', 'count', 'query', 'update', 'updateMany', 'remove'];

const nameOf = (node: ESTree.Node): string | undefined =>
  node.type === 'Identifier' ? node.name : node.type === 'Literal' ? String(node.value) : undefined;

const isOfCustomer = (spread: ESTree.Node) => nameOf(spread) === 'within';

/**
 * Whether a search by this filter uses an index. Documents of one customer are still thousands, and no index helps with
 * what a value isn't. A filter that comes from a variable can't be seen here.
 */
function usesIndex({ options }: CollectionInfo, filter: ESTree.Node | null): boolean {
  if (filter?.type !== 'ObjectExpression') return true;
  const { indexes = [], unique = [] } = options;
  const paths = ['_id', ...indexes.map(path => path.replace('[]', '')), ...unique.flatMap(set => set.split(','))];
  return filter.properties.some(property => {
    if (property.type !== 'Property') return !isOfCustomer(property.argument);
    const { value } = property;
    const path = nameOf(property.key) ?? '';
    if (value.type === 'ArrayExpression') {
      const isFound = (one: ESTree.Node | null) => usesIndex({ options } as CollectionInfo, one);
      return path === 'or' ? value.elements.every(isFound) : value.elements.some(isFound);
    }
    const [test] = value.type === 'ObjectExpression' ? value.properties : [];
    const [name, wanted] = test?.type === 'Property' ? [nameOf(test.key), nameOf(test.value)] : [];
    return paths.includes(path) && name !== 'contains' && (name !== 'not' || wanted === 'null');
  });
}

/** The searches in a file that use no index. A file knows collections by its own names, others' and those of loops. */
function searchesOf(source: string, known: Map<string, CollectionInfo[]>): string[] {
  const program = parseAst(source, { lang: 'ts' });
  const here = new Map(known);
  const found: string[] = [];
  new Visitor({
    ForOfStatement({ left, right }) {
      const name = left.type === 'VariableDeclaration' && left.declarations[0] && nameOf(left.declarations[0].id);
      if (!name || right.type !== 'ArrayExpression') return;
      here.set(
        name,
        right.elements.flatMap(one => (one && known.get(nameOf(one) ?? '')) ?? []),
      );
    },
    CallExpression({ callee, arguments: [filter], start }) {
      if (callee.type !== 'MemberExpression' || !searches.includes(nameOf(callee.property) ?? '')) return;
      if (filter?.type !== 'ObjectExpression' || !filter.properties.length) return;
      for (const collection of here.get(nameOf(callee.object) ?? '') ?? []) {
        if (!usesIndex(collection, filter)) found.push(`${collection.name}: ${source.slice(start, filter.end)}`);
      }
    },
  }).visit(program);
  return found;
}

test('what grows with groups and bookings is searched and removed by an index alone', () => {
  const declared = Object.values(sources).flatMap(source => [
    ...source.matchAll(/const (\w+) = collection<[^(]*>\(\s*'([^']+)'/g),
  ]);
  const known = new Map(declared.map(([, name = '', stored = '']) => [name, [growing.get(stored) ?? []].flat()]));
  expect([...known.values()].flat().length).toBeGreaterThan(20);
  expect(Object.values(sources).flatMap(source => searchesOf(source, known))).toEqual([]);
});
