import { expect, test, vi } from 'vitest';
import { collection, type Query } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { eventually } from '#tests/support/eventually.ts';
import { silenceLog } from '../log.ts';
import { LiveEngine } from './engine.ts';

const Sheets = collection<Document & { size: number }>('live sheets');
const all = Sheets.query({}, { fields: 'all' });
const small = Sheets.query({ size: 1 }, { fields: 'all' });
const largest = Sheets.query({}, { fields: 'all', sort: { size: -1 }, limit: 1 });

/** An engine whose database answers when the test says so. */
function asked() {
  const waiting: { query: Query; answer: (found: Stored[]) => void; fail: (error: Error) => void }[] = [];
  const engine = new LiveEngine(
    query => new Promise((answer, fail) => waiting.push({ query, answer: answer as never, fail })),
  );
  const next = async () => {
    await eventually(() => expect(waiting).not.toEqual([]));
    return waiting.shift() as (typeof waiting)[0];
  };
  return { engine, next };
}
type Stored = ReturnType<typeof stored>;
const stored = (_id: string, version: number, size = 0) => ({ version, document: { _id, size } });
const changed = (one: Stored) => ({ collection: Sheets, id: one.document._id, size: 0, ...one });
const gone = (id: string, version: number) => ({ collection: Sheets, id, version, size: 0 });

test('what changes while a question is asked again counts more than the answer', async () => {
  const { engine, next } = asked();
  const result = engine.take(all);
  (await next()).answer([stored('a', 1), stored('b', 2)]);
  await result.loaded;

  const renewed = engine.renew();
  const { answer } = await next();
  const published = engine.publish([gone('a', 4), changed(stored('c', 5))]);
  answer([stored('a', 1), stored('b', 2)]);
  await Promise.all([renewed, published]);
  expect(result.documents.map(({ _id }) => _id)).toEqual(['b', 'c']);
});

test('what leaves the sight of a question while that is being asked is not left over', async () => {
  const { engine, next } = asked();
  const result = engine.take(small);
  const { answer } = await next();
  const published = [
    [changed(stored('grows', 5, 10)), gone('goes', 6), changed(stored('comes', 7, 1))],
    [changed(stored('comes', 8, 10)), changed(stored('stays', 9, 1))],
  ].map(changes => engine.publish(changes));
  answer(['grows', 'goes', 'stays'].map((id, i) => stored(id, i + 1, 1)));
  await Promise.all(published);
  expect(result.documents).toEqual([{ _id: 'stays', size: 1 }]);
});

test('while much is told, others have their turns, and nobody sees what has passed or lacks what was told', async () => {
  const { engine, next } = asked();
  const [first, second] = [engine.take(all), engine.take(small)];
  for (const _ of [first, second]) (await next()).answer([]);
  await second.loaded;
  const takeLong = () => {
    const end = performance.now() + 10;
    while (performance.now() < end);
  };
  first.watchers.add({ changed: takeLong });

  const told = engine.publish([changed(stored('grows', 1, 1)), changed(stored('stays', 2, 1))]);
  expect([first, second].map(({ documents }) => documents.length)).toEqual([2, 0]);
  const toldLater = engine.publish([changed(stored('grows', 3, 10))]);
  await second.current();
  expect(second.documents).toEqual([{ _id: 'stays', size: 1 }]);
  await Promise.all([told, toldLater]);
  expect([first, second].map(({ documents }) => documents.length)).toEqual([2, 1]);
});

test('a question that the database could not answer is asked again until it does', async () => {
  silenceLog();
  const { engine, next } = asked();
  const result = engine.take(largest);
  (await next()).answer([stored('a', 1, 1)]);
  await result.loaded;

  const published = engine.publish([changed(stored('b', 2, 2))]);
  (await next()).fail(new Error('The database is away'));
  await expect(published).rejects.toThrow('away');
  const renewed = engine.renew();
  (await next()).fail(new Error('The database is away'));
  (await next()).answer([stored('b', 2, 2)]);
  await renewed;
  expect(result.documents).toEqual([{ _id: 'b', size: 2 }]);
});

test('whoever gives a failed question back takes nothing from those who ask it anew', async () => {
  vi.useFakeTimers();
  const { engine, next } = asked();
  const failed = [engine.take(all), engine.take(all)];
  (await next()).fail(new Error('The database is away'));
  await expect(failed[0]?.loaded).rejects.toThrow();
  const result = engine.take(all);
  (await next()).answer([stored('a', 1)]);
  for (const one of failed) engine.release(one);
  await vi.advanceTimersByTimeAsync(60_000);
  await engine.publish([changed(stored('b', 2))]);
  expect(result.documents).toHaveLength(2);
  vi.useRealTimers();
});

test('a question that is told from time to time tells the newest state of what changed, together', async () => {
  const { engine, next } = asked();
  const result = engine.take({ ...all, everyMs: 50 });
  const frames: string[] = [];
  result.watchers.add({ changed: frame => frames.push(frame.text) });
  (await next()).answer([stored('a', 1), stored('b', 2)]);
  await result.loaded;
  frames.length = 0;

  await engine.publish([changed(stored('a', 3, 1))]);
  await engine.publish([changed(stored('a', 4, 2)), gone('b', 5)]);
  expect(frames).toEqual([]);
  await eventually(() => expect(frames).toHaveLength(1));
  expect(result.documents).toEqual([{ _id: 'a', size: 2 }]);
});

test('a document that can’t be written is missing, and all others are told', async () => {
  silenceLog();
  const { engine, next } = asked();
  const result = engine.take(all);
  const deep = stored('deep', 1);
  let inside: object = {};
  for (let depth = 0; depth < 20_000; depth++) inside = { inside };
  Object.assign(deep.document, { inside });
  const frames: string[] = [];
  result.watchers.add({ changed: frame => frames.push(frame.text) });
  (await next()).answer([deep, stored('a', 2)]);
  await result.loaded;
  for (const told of [frames.join(), result.whole.map(frame => frame.text).join()]) {
    expect(told).toContain('"_id":"a"');
    expect(told).not.toContain('"deep"');
  }
});
