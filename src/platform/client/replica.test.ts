import { autorun } from 'mobx';
import { expect, test } from 'vitest';
import type { LiveDocuments } from '#platform/shared/collection.ts';
import type { Document, Filter, FindOptions } from '#platform/shared/documents.ts';
import { portion, search } from './live-query.ts';
import { Replica } from './replica.ts';
import { merge, reuse, type Told } from './values.ts';

interface Team extends Document {
  name?: string;
  group?: number;
  score?: number;
  look?: Record<string, number>;
  log?: readonly object[];
}

const result = (query: string, version: number, ...documents: Team[]) =>
  ({
    kind: 'result',
    query,
    collection: 'T',
    documents: documents.map(document => ({ version, document })),
  }) as const;

function replicaWith(...results: ReturnType<typeof result>[]) {
  const replica = new Replica();
  for (const frame of results) replica.take(frame);
  replica.show();
  const teams = replica.collection('T');
  return { replica, documents: teams.documents, teams: teams as unknown as LiveDocuments<Team> };
}

test('queries that overlap join field by field, and part again', () => {
  const { replica, teams } = replicaWith(
    result('names', 1, { _id: 'a', name: 'Owls', look: { map: 1 } }),
    result('scores', 2, { _id: 'a', score: 5, look: { size: 3 }, name: 'Eagles' }),
  );
  expect(teams.findOne('a')).toEqual({ _id: 'a', name: 'Eagles', look: { map: 1, size: 3 }, score: 5 });
  replica.take({
    kind: 'change',
    query: 'names',
    changes: [{ id: 'a', version: 3, changes: [{ at: ['name'], put: 'Hawks' }] }],
  });
  replica.show();
  expect(teams.findOne('a')?.name).toBe('Hawks');
  replica.take({ kind: 'forget', query: 'scores' });
  replica.show();
  expect(teams.findOne('a')).toEqual({ _id: 'a', name: 'Hawks', look: { map: 1 } });
  replica.take({ kind: 'change', query: 'names', changes: [{ id: 'a', version: 4, gone: true }] });
  replica.show();
  expect(teams.find()).toEqual([]);
});

test('a screen renders again only when what it read has changed', () => {
  const { replica, teams } = replicaWith(
    result(
      'q',
      1,
      { _id: 'a', group: 1, score: 1, log: [{}] },
      { _id: 'b', group: 1, score: 2 },
      { _id: 'c', group: 2 },
    ),
  );
  const renders: Record<string, number> = {};
  const reads: Record<string, () => unknown> = {
    one: () => teams.findOne('a'),
    oneField: () => teams.findOne('a', { fields: ['group'] }),
    all: () => teams.find(),
    group: () => teams.find({ group: 2 }),
    best: () => teams.find({}, { sort: { score: -1 }, limit: 1 }),
    count: () => teams.count({ group: 1 }),
    missing: () => teams.findOne('z'),
  };
  for (const [name, read] of Object.entries(reads)) {
    autorun(() => {
      read();
      renders[name] = (renders[name] ?? 0) + 1;
    });
  }
  const rendered = (changes: Parameters<Replica['take']>[0]) => {
    for (const name of Object.keys(reads)) renders[name] = 0;
    replica.take(changes);
    replica.show();
    return Object.keys(renders).filter(name => renders[name]);
  };
  const before = teams.findOne('a');
  expect(
    rendered({ kind: 'change', query: 'q', changes: [{ id: 'a', version: 2, changes: [{ at: ['score'], put: 0 }] }] }),
  ).toEqual(['one', 'all']);
  expect(teams.findOne('a')?.log).toBe(before?.log);
  expect(
    rendered({ kind: 'change', query: 'q', changes: [{ id: 'z', version: 3, put: { _id: 'z', group: 1 } as Team }] }),
  ).toEqual(['all', 'count', 'missing']);
  // The same documents come again, as after a reconnect.
  expect(rendered(result('again', 3, ...(teams.find() as Team[])))).toEqual([]);
  expect(teams.find({ group: 1 })).toBe(teams.find({ group: 1 }));
});

test('a question about something that is not here yet finds nothing, and a wrong one is refused', () => {
  const { teams } = replicaWith(result('q', 1, { _id: 'a', group: 1 }));
  expect(teams.find({ group: undefined })).toEqual([]);
  expect(teams.count({ _id: { in: undefined } })).toBe(0);
  expect(() => teams.find({ group: { $ne: 1 } } as never)).toThrow('$ne');
});

test('whatever changes, watched questions have the answers that asking anew would give', () => {
  let seed = 11;
  const roll = (sides: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % sides;
  };
  const questions: [Filter<Team>, FindOptions<Team>][] = [
    [{}, {}],
    [{ score: { gt: 2 } }, { sort: { score: -1 } }],
    [{ name: 'x' }, { sort: { score: 1 }, skip: 1, limit: 3 }],
    [{ or: [{ _id: 'd3' }, { name: null }] }, { fields: ['score'] }],
    [{ _id: 'd4' }, {}],
  ];
  const { replica, teams, documents } = replicaWith(result('q0', 0), result('q1', 0));
  const answers = questions.map(() => [] as readonly Document[]);
  questions.forEach(([filter, options], i) => {
    autorun(() => {
      answers[i] = teams.find(filter, options);
    });
  });
  for (let version = 1; version < 3000; version++) {
    const changes = Array.from({ length: 1 + roll(3) }, () => {
      const id = `d${roll(8)}`;
      const document = { _id: id, ...(roll(3) && { score: roll(6) }), ...(roll(2) && { name: 'xy'[roll(2)] }) };
      return roll(4) ? { id, version, put: document } : ({ id, version, gone: true } as const);
    });
    replica.take({ kind: 'change', query: `q${roll(2)}`, changes });
    replica.show();
    questions.forEach(([filter, options], i) => {
      const wanted = portion(search(documents.values(), filter as Filter<Document>, options), options);
      const ids = (documents: readonly Document[] = []) => documents.map(({ _id }) => _id);
      if (ids(answers[i]).join() !== ids(wanted).join())
        expect.fail(`${version}: ${ids(answers[i])}, not ${ids(wanted)}`);
      if (!options.fields) expect(answers[i]).toEqual(wanted);
    });
  }
});

test('equal branches are taken over, also behind an item that left its list', () => {
  const known = Object.freeze({
    at: new Date(1),
    list: [
      { _id: 'a', x: [1] },
      { _id: 'b', x: [2] },
      { _id: 'c', x: [3] },
    ],
  });
  const copy = structuredClone(known);
  expect(reuse(known, copy)).toBe(known);
  const next = reuse(known, { ...copy, list: copy.list.slice(1) });
  expect(next.list[1]).toBe(known.list[2]);
  expect(next.at).toBe(known.at);
  expect(reuse({ a: 1, b: 2 }, { b: 2, a: 1 })).toEqual({ b: 2, a: 1 });
  expect(Object.keys(reuse({ a: 1, b: 2 }, { b: 2, a: 1 }))).toEqual(['b', 'a']);
});

test('where queries disagree, the newest counts for each field, also of records in lists', () => {
  const [one, other, gone] = ['one', 'other', 'gone'].map(_id => ({ _id, x: 'old', y: 1 }));
  const told: Told[] = [
    {
      version: 3,
      value: { a: 'new', list: [1], rec: { x: 'new' }, kind: null, of: [{ ...other, x: 'new' }, { _id: 'one' }] },
    },
    {
      version: 2,
      value: { a: 'old', list: [1, 2], rec: { x: 'old', y: 1 }, kind: { was: 1 }, b: 1, of: [one, gone, other] },
    },
  ];
  const wanted = { a: 'new', list: [1], rec: { x: 'new', y: 1 }, kind: null, b: 1, of: [{ ...other, x: 'new' }, one] };
  expect(merge(told)).toEqual(wanted);
  expect(merge(told.toReversed())).toEqual(wanted);
  // Two items of a list that have the same id stay two.
  const twice = [one, { ...one, x: 'new' }];
  expect(merge([3, 3].map(version => ({ version, value: structuredClone(twice) })))).toEqual(twice);
});
