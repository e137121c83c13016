import { expect, test } from 'vitest';

const sources = import.meta.glob<string>(['../**/*.ts', '!../**/*.test.ts'], {
  eager: true,
  query: '?raw',
  import: 'default',
});

test('no file of the server is forgotten: each is part of it, or stands in for an outside service', () => {
  const imports = Object.values(sources).flatMap(source => source.match(/(?<=['/])[\w.-]+\.server\.ts(?=')/g) ?? []);
  const files = Object.keys(sources).filter(path => path.endsWith('.server.ts') && !/stand-in|testing\//.test(path));
  expect(files.length).toBeGreaterThan(50);
  expect(files.filter(path => !imports.includes(path.split('/').at(-1) ?? ''))).toEqual([]);
});
