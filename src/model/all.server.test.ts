import { expect, test } from 'vitest';
import './all.server.ts';
import { allCollections } from '#platform/shared/collection.ts';

const sources = import.meta.glob<string>(['../**/*.{ts,tsx}', '!../**/*.{test,refusals}.ts'], {
  eager: true,
  query: '?raw',
  import: 'default',
});

/** A page, or another component that is loaded when somebody needs it. */
const isLoaded = (source: string) => /^export default /m.test(source);

test('no file is forgotten: each of the server is part of it or stands in for an outside service, each page has its route', () => {
  const imports = Object.values(sources).flatMap(source => source.match(/(?<=['/])[\w.-]+\.tsx?(?=')/g) ?? []);
  const files = Object.entries(sources).flatMap(([path, source]) =>
    (path.endsWith('.server.ts') && !/stand-in|testing\//.test(path)) || isLoaded(source) ? [path] : [],
  );
  expect(files.length).toBeGreaterThan(50);
  expect(files.filter(path => !imports.includes(path.split('/').at(-1) ?? ''))).toEqual([]);
});

test('all that belongs to customers belongs to the operator, too, but for their settings', () => {
  const ofCustomers = allCollections().filter(({ options }) => options.partitioned);
  const unseen = ofCustomers.filter(({ hooks }) => {
    const record = { _groupId: 'acme', group: { _groupId: 'acme' } };
    for (const hook of hooks.beforeInsert) hook(record as never);
    return !record._groupId.includes('TrovelRoot');
  });
  expect(unseen.map(({ name }) => name)).toEqual(['Settings']);
});
