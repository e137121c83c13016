import { rm, writeFile } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import pg from 'pg';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { collection } from '#platform/shared/collection.ts';
import type { Document, Fields, Filter } from '#platform/shared/documents.ts';
import { matches, order } from '#platform/shared/filters.ts';
import { listOf, oneOf, record, text } from '#platform/shared/shapes.ts';
import { Users } from '#platform/shared/users.ts';
import { postgresProgram } from '#tests/support/postgres.ts';
import { freshDatabase, stores } from '#tests/support/stores.ts';
import { inPartitionOf, lock } from '../partitions-and-locks.ts';
import { serverRunning } from '../running.ts';
import type { Server } from '../server.ts';
import { temporaryFolder, testServer } from '../testing.ts';
import type { Driver } from './driver.ts';
import { openPostgres } from './driver-postgres.ts';
import { changedColumns, documentOf, weightOf } from './rows.ts';
import { layoutOf } from './schema.ts';
import { lettersBeside } from './shared-items.ts';

interface Sheet extends Document {
  name?: unknown;
  size?: unknown;
  owner?: string | null;
  made?: Date;
  body?: { pages: { _id: string; text: string }[]; title: string } | null;
  tags?: unknown[];
  _groupId?: string | string[];
}

const Sheets = collection<Sheet>('test sheets', {
  indexes: ['owner', 'size', 'tags[]'],
  heavy: ['body.pages'],
  inParts: ['lines'],
});
const Shared = collection<Sheet>('test shared', { partitioned: true, unique: ['name'] });

const Guests = collection<Document & { house: string; names: string[] }>('test guests', {
  lock: { path: 'house', name: house => `house ${house}` },
});

interface Step {
  name: string;
  kind?: 'known';
}
const steps = listOf(record<Step>({ name: text }, { kind: oneOf('known') }));
const Plans = collection<Document & { steps: Step[]; game: { steps: Step[] } }>('test plans');
Plans.readAs(record({ steps, game: record({ steps }) }));

const Parents = collection<Document & { seen?: string; removes?: string }>('test parents');
const Children = collection<Document & { parent: string }>('test children', { indexes: ['parent'] });
Parents.beforeInsert(parent => {
  parent.seen = 'before';
});
Parents.beforeUpdate((parent, _before, { dated }) => {
  if (dated) parent.seen += '+';
});
Parents.beforeRemove(parent => Children.remove({ parent: parent._id }));
Parents.afterUpdate(async ({ removes }) => {
  if (removes) await Parents.remove(removes);
});
Children.beforeRemove(child => {
  if (child._id === 'stays') throw new Error('stays');
});

test('the length of a document counts its heavy branches, also when a change leaves them alone', () => {
  const layout = layoutOf(Sheets);
  const pages = [{ _id: 'p', text: 'long'.repeat(1000) }];
  const sheet = (title: string): Sheet => ({ _id: 'a', body: { title, pages } });
  const [before, after] = [sheet('x'), sheet('y')];
  changedColumns(layout, before);
  expect(changedColumns(layout, after, before).columns).toHaveLength(1);
  expect(weightOf(layout, after)).toEqual(weightOf(layout, before));
  expect(() => changedColumns(layout, sheet('x'.repeat(20_000_000)))).toThrow('longer than one record may be');
});

test('records that many documents hold alike are in memory once, and count once there', () => {
  const layout = layoutOf(Sheets);
  const sheets = ['ab', 'ab', 'ac'].map((texts, i) => {
    const pages = Array.from(texts, (text, page) => ({ _id: `page${page}`, text }));
    const row = { doc: `{"_id":"${i}","body":{"title":"t","pages":null}}`, heavy0: JSON.stringify(pages) };
    return documentOf(layout, row) as Sheet;
  });
  const [first = [], second, third] = sheets.map(({ body }) => body?.pages);
  expect(second?.map((page, i) => page === first[i])).toEqual([true, true]);
  expect(third?.map((page, i) => page === first[i])).toEqual([true, false]);
  expect(third?.map(({ text }) => text)).toEqual(['a', 'c']);
  const counted = new WeakSet();
  const letters = sheets.map(sheet => lettersBeside(counted, weightOf(layout, sheet).lists));
  expect(letters).toEqual([JSON.stringify(first).length, 0, JSON.stringify(third?.[1]).length]);
});

describe.each(stores)('on $store', ({ store, open }) => {
  let driver: Driver;
  let server: Server;
  beforeAll(async () => {
    driver = await open();
    server = await testServer({ driver });
  });
  afterAll(() => server.close());
  const run = <T>(work: () => Promise<T>) => server.run(work);

  describe('a document', () => {
    test('comes back as it was: order of keys, dates, absent and null and empty, heavy branches in their place', () =>
      run(async () => {
        const sheet = {
          size: '',
          name: null,
          body: { title: 'x', pages: [{ _id: 'p', text: 'long' }], last: 1 },
          made: new Date(7),
          $date: 5,
          'o\'dd "key"': [1, undefined],
        };
        const id = await Sheets.insert(sheet as never);
        const { _id, ...rest } = (await Sheets.findOne(id)) as Sheet;
        server.store.cache.remove(`${Sheets.name}/${id}`);
        const read = (await Sheets.findOne(id)) as Sheet;
        expect(JSON.stringify(read)).toBe(JSON.stringify({ ...rest, _id }));
        expect(Object.keys(read)).toEqual([...Object.keys(sheet), '_id']);
        expect(read).toMatchObject({ size: '', name: null, made: new Date(7), body: sheet.body });
      }));

    test('is read without its heavy branches for a list that shows none, and whole for the next reader', () =>
      run(async () => {
        const body = { title: 'x', pages: [{ _id: 'p', text: 'long' }] };
        const _id = await Sheets.insert({ owner: 'lister', size: 1, body });
        const place = `${Sheets.name}/${_id}`;
        server.store.cache.remove(place);
        const list = (fields: Fields) => Sheets.find({ owner: 'lister' }, { fields });
        expect(await list(['size'])).toEqual([{ _id, size: 1 }]);
        expect(await list(['body.title'])).toEqual([{ _id, body: { title: 'x' } }]);
        expect(await list({ without: ['owner', 'body.pages'] })).toEqual([{ _id, size: 1, body: { title: 'x' } }]);
        expect(server.store.cache.get(place)).toBeUndefined();
        expect(await list(['body'])).toEqual([{ _id, body }]);
      }));

    test('is in its list although the memory has no place for all of them', () =>
      run(async () => {
        const ids: string[] = [];
        for (const size of [1, 2, 3]) ids.push(await Sheets.insert({ owner: 'crowded', size }));
        const { cache } = server.store;
        const forget = () => ids.map(id => cache.remove(`${Sheets.name}/${id}`));
        cache.remove(`${Sheets.name}/${ids[0]}`);
        const put = vi.spyOn(cache, 'put').mockImplementation(forget);
        const found = await Sheets.find({ owner: 'crowded' }, { sort: { size: 1 }, limit: 5 });
        put.mockRestore();
        expect(found.map(({ size }) => size)).toEqual([1, 2, 3]);
      }));

    test('gives the records of its lists with the fields that somebody asked for', () =>
      run(async () => {
        const lines = [{ _id: 'a', text: 'first', made: new Date(7), size: null }, { _id: 'b' }];
        const body = { title: 'x', pages: [{ _id: 'p', text: 'long' }] };
        const sheet = { owner: 'narrow', lines: [null, ...lines], size: 1, body };
        const ids = [];
        for (const one of [sheet, { ...sheet, lines: [] }, { ...sheet, lines: null }, { owner: 'narrow' }]) {
          ids.push(await Sheets.insert(one as never));
        }
        for (const id of ids) server.store.cache.remove(`${Sheets.name}/${id}`);
        const found = await Sheets.find(
          { owner: 'narrow' },
          {
            fields: ['size', 'lines[].made', 'lines[].size', 'body.pages[].text'],
          },
        );
        const byId = new Map(found.map(({ _id, ...rest }) => [_id, rest]));
        expect(ids.map(id => byId.get(id))).toEqual([
          { size: 1, lines: [{ made: new Date(7), size: null }, {}], body: { pages: [{ text: 'long' }] } },
          { size: 1, lines: [], body: { pages: [{ text: 'long' }] } },
          { size: 1, body: { pages: [{ text: 'long' }] } },
          {},
        ]);
        expect(server.store.cache.get(`${Sheets.name}/${ids[0]}`)).toBeUndefined();
      }));

    test('changes under its lock: nothing is lost when many change it at once, and a heavy branch alone can change', () =>
      run(async () => {
        const id = await Sheets.insert({ size: 0, body: { title: 'x', pages: [{ _id: 'p', text: '' }] } });
        await Promise.all(
          Array.from({ length: 30 }, (_, i) =>
            Sheets.update(id, sheet => {
              sheet.size = (sheet.size as number) + 1;
              if (i === 3 && sheet.body?.pages[0]) sheet.body.pages[0].text = 'changed';
            }),
          ),
        );
        server.store.cache.remove(`${Sheets.name}/${id}`);
        expect(await Sheets.findOne(id)).toMatchObject({
          size: 30,
          body: { title: 'x', pages: [{ text: 'changed' }] },
        });
      }));

    test('takes changes that run side by side in one transaction, and asks again when somebody else was quicker', () =>
      run(async () => {
        const id = await Sheets.insert({ size: 0 });
        const rise = () =>
          Sheets.update(id, sheet => {
            sheet.size = (sheet.size as number) + 1;
            return sheet.size;
          });
        expect(await server.transaction(() => Promise.all([rise(), rise(), rise()]))).toEqual([1, 2, 3]);
        // The document changes behind the store's back, as by another instance.
        if (!server.driver.embedded) {
          await server.driver.query(
            `UPDATE "test sheets" SET doc = '{"_id":"${id}","size":7}', version = nextval('versions') WHERE _id = $1`,
            [id],
          );
          expect(await rise()).toBe(8);
        }
      }));

    test('that is read under a lock is the one that those before have left, also when lock and read are asked together', () =>
      run(async () => {
        const id = await Sheets.insert({ size: 0 });
        const rise = async () => {
          const [, sheet] = await Promise.all([lock('rising'), Sheets.findOne(id)]);
          await Sheets.update(id, draft => void Object.assign(draft, { size: Number(sheet?.size) + 1 }));
        };
        await Promise.all(Array.from({ length: 10 }, () => server.transaction(rise)));
        expect(await Sheets.findOne(id)).toMatchObject({ size: 10 });
      }));

    test('that changes or goes while somebody reads it stays as it is then, also when nobody knew it before', () =>
      run(async () => {
        const changed = await Sheets.insert({ size: 1 });
        const gone = await Sheets.insert({ size: 1 });
        const forget = () => [changed, gone].map(id => server.store.cache.remove(`${Sheets.name}/${id}`));
        forget();
        const { query } = server.driver;
        let answer = () => {};
        const held = new Promise<void>(resolve => {
          answer = resolve;
        });
        const slow = vi.spyOn(server.driver, 'query').mockImplementation(async (sql, values) => {
          const rows = await query(sql, values);
          await held;
          return rows;
        });
        const read = Promise.all([Sheets.findOne(changed), Sheets.findOne(gone)]);
        slow.mockRestore();
        await Sheets.update(changed, sheet => {
          sheet.size = 2;
        });
        await Sheets.remove(gone);
        forget();
        answer();
        expect(await read).toMatchObject([{ size: 1 }, { size: 1 }]);
        expect(await Sheets.find({ _id: changed })).toMatchObject([{ size: 2 }]);
        expect(await Sheets.findOne(gone)).toBeUndefined();
      }));

    test('keeps what another version stored in the records of a list beside the one that changes', () =>
      run(async () => {
        const [one, two, three] = ['one', 'two', 'three'].map(name => ({ name, kind: 'unheard of' }));
        const values = JSON.stringify({ _id: 'newer', steps: [one, two, three], game: { steps: [one, two] } });
        await driver.query('INSERT INTO "test plans" (_id, doc) VALUES ($1, $2)', ['newer', values]);
        await Plans.update('newer', plan => {
          expect(plan.steps[0]).toEqual({ name: 'one' });
          plan.steps[1] = { name: 'changed', kind: 'known' };
          plan.steps.splice(2, 0, { name: 'added' });
          plan.game.steps.shift();
        });
        const [row] = await driver.query('SELECT doc FROM "test plans"');
        expect(JSON.parse(String(row?.doc))).toEqual({
          _id: 'newer',
          steps: [one, { name: 'changed', kind: 'known' }, { name: 'added' }, three],
          game: { steps: [two] },
        });
      }));

    test('gives back what the update returned, and refuses a number that is none', () =>
      run(async () => {
        const id = await Sheets.insert({ size: 1, tags: [{ a: 1 }] });
        expect(await Sheets.update(id, sheet => ({ tag: sheet.tags?.[0] }))).toEqual({ tag: { a: 1 } });
        expect(await Sheets.update('none', () => 1)).toBeUndefined();
        expect(await Sheets.findOne(undefined as never)).toBeUndefined();
        const broken = Sheets.update(id, sheet => {
          sheet.size = Number.NaN;
        });
        await expect(broken).rejects.toThrow(RangeError);
        expect(await Sheets.findOne(id)).toMatchObject({ size: 1 });
      }));
  });

  test('a transaction happens whole or not at all, and nobody sees its changes before the end', async () => {
    const id = await run(() => Sheets.insert({ size: 1 }));
    const attempt = server.transaction(async () => {
      await Sheets.update(id, sheet => {
        sheet.size = 2;
      });
      await Sheets.insert({ _id: 'half' });
      expect(await Sheets.findOne(id)).toMatchObject({ size: 2 });
      throw new Error('stop');
    });
    await expect(attempt).rejects.toThrow('stop');
    expect(await run(() => Sheets.find({ _id: { in: [id, 'half'] } }))).toEqual([{ size: 1, _id: id }]);
  });

  test('work that goes on after its transaction has ended changes nothing', async () => {
    for (const wasBegun of [true, false]) {
      let late: Promise<unknown> | undefined;
      let end = () => {};
      const ended = new Promise<void>(resolve => {
        end = resolve;
      });
      await server.transaction(async () => {
        if (wasBegun) await Sheets.insert({});
        late = ended.then(() => Sheets.insert({ _id: 'late' }));
      });
      end();
      await expect(late).rejects.toThrow('had ended');
    }
    expect(await run(() => Sheets.count({ _id: 'late' }))).toBe(0);
  });

  test('what was read under the lock of its collection is still so when it is written, whoever writes meanwhile', async () => {
    for (const which of [{ _id: 'book' }, { house: 'h' }, { names: { has: 'first' } }]) {
      await run(() => Guests.remove('book'));
      await run(() => Guests.insert({ _id: 'book', house: 'h', names: ['first'] }));
      let write = () => {};
      const held = new Promise<void>(resolve => {
        write = resolve;
      });
      const keeper = server.transaction(async () => {
        await lock('house h');
        const { names = [] } = (await Guests.findOne('book')) ?? {};
        write();
        for (let i = 0; i < 50; i++) await Guests.count({});
        await Guests.update('book', book => {
          book.names = [...names, 'keeper'];
        });
      });
      await held;
      await run(() => Guests.updateMany(which, book => void book.names.push('guest')));
      await keeper;
      expect((await run(() => Guests.findOne('book')))?.names).toEqual(['first', 'keeper', 'guest']);
    }
  });

  test('a branch that is heavy now and wasn’t when it was stored is read, found and kept', async () => {
    const stored = '{"_id":"old","name":"x","body":{"pages":[{"_id":"p","text":"long"}],"title":"t"}}';
    await driver.query('INSERT INTO "test sheets" (_id, doc) VALUES ($1, $2)', ['old', stored]);
    expect(await run(() => Sheets.count({ 'body.pages': { not: null }, _id: 'old' } as Filter<Sheet>))).toBe(1);
    await run(() => Sheets.update('old', sheet => void Object.assign(sheet, { name: 'y' })));
    server.store.cache.remove('test sheets/old');
    expect(await run(() => Sheets.findOne('old'))).toEqual({ ...JSON.parse(stored), name: 'y' });
  });

  test('a transaction that went on after the database had refused one of its changes is refused whole', async () => {
    await run(() => Shared.insert({ _id: 'first', name: 'taken' }));
    const attempt = server.transaction(async () => {
      await Shared.insert({ _id: 'second', name: 'free' });
      await Shared.insert({ _id: 'third', name: 'taken' });
      await Shared.count({}).catch(() => {});
    });
    await expect(attempt).rejects.toMatchObject({ code: 409 });
    expect(await run(() => Shared.findOne('second'))).toBeUndefined();
    await run(() => Shared.remove('first'));
  });

  test('a transaction that asks the database past itself fails at once, instead of waiting for its own end', async () => {
    for (const ask of [
      () => server.driver.query('SELECT 1'),
      () => server.run(() => Sheets.count({})),
      () => server.transaction(() => Sheets.insert({})),
    ]) {
      const attempt = server.transaction(async () => {
        await Sheets.insert({ _id: 'past itself' });
        await ask();
      });
      await expect(attempt).rejects.toThrow('past itself');
    }
    expect(await run(() => Sheets.count({ _id: 'past itself' }))).toBe(0);
  });

  test('a transaction that has begun and waits for anything but the database fails in tests', async () => {
    const attempt = server.transaction(async () => {
      await Sheets.insert({ _id: 'idle' });
      await Sheets.count({});
      await sleep(20);
    });
    await expect(attempt).rejects.toThrow('something else than the database');
  });

  test.runIf(store === 'PostgreSQL')('a database that breaks off a transaction ends that one alone', async () => {
    const attempt = server.transaction(async () => {
      const transaction = await serverRunning().transaction?.writing();
      const [own] = (await transaction?.query('SELECT pg_backend_pid() AS id')) ?? [];
      await driver.query('SELECT pg_terminate_backend($1)', [own?.id]);
      await sleep(50);
      await Sheets.insert({ _id: 'broken off' });
    });
    await expect(attempt).rejects.toThrow();
    expect(await run(() => Sheets.count({ _id: 'broken off' }))).toBe(0);
  });

  test.runIf(store === 'PostgreSQL')('a connection that can’t begin refuses nothing, whatever the reason', async () => {
    const fresh = await openPostgres(await freshDatabase());
    const expired = Object.assign(new Error('certificate has expired'), { code: 'CERT_HAS_EXPIRED' });
    const opening = vi.spyOn(pg.Client.prototype, 'connect').mockImplementation((told?: unknown) => {
      (told as (error: Error) => void)(expired);
    });
    // There is one connection, for one of them.
    const questions = await Promise.allSettled([1, 2].map(() => fresh.query('SELECT 1')));
    opening.mockRestore();
    expect(questions.map(({ status }) => status)).toEqual(['fulfilled', 'rejected']);
    expect(questions[1]).toMatchObject({ reason: { code: 'database-away', cause: expired } });
    await fresh.close();
  });

  test.runIf(store === 'PostgreSQL')('a file that the address names may go while connections are opened', async () => {
    const file = temporaryFolder();
    await writeFile(file, 'certificate');
    const fresh = await openPostgres(`${await freshDatabase()}&sslmode=disable&sslrootcert=${file}`);
    await rm(file);
    await Promise.all([1, 2].map(() => fresh.query('SELECT 1')));
    await fresh.close();
  });

  test.runIf(store === 'PostgreSQL')('who waits for a lock keeps nobody else from the database', async () => {
    let isHeld = true;
    const order: number[] = [];
    const turns = Array.from({ length: 40 }, (_, i) =>
      server.transaction(async () => {
        await lock('busy');
        order.push(i);
        // A transaction that has begun may wait for the database alone.
        while (i === 0 && isHeld) await Sheets.count({ _id: 'none' });
      }),
    );
    expect(await run(() => Sheets.count({ _id: 'none' }))).toBe(0);
    isHeld = false;
    await Promise.all(turns);
    expect(order).toEqual(turns.map((_, i) => i));
  });

  test('many new documents are stored at once, with their hooks, or none of them', () =>
    run(async () => {
      const ids = Array.from({ length: 45 }, (_, i) => `many${i}`);
      expect(await Parents.insertMany(ids.map(_id => ({ _id })))).toEqual(ids);
      const stored = await server.store.findVersioned(Parents, { _id: { in: ids } });
      expect(stored.map(({ document }) => document)).toEqual(ids.toSorted().map(_id => ({ _id, seen: 'before' })));
      expect(new Set(stored.map(({ version }) => version)).size).toBe(45);
      await expect(Parents.insertMany([{ _id: 'fresh' }, { _id: 'many7' }])).rejects.toMatchObject({ code: 409 });
      expect(await Parents.insertMany([])).toEqual([]);
      expect(await Parents.remove({})).toBe(45);
    }));

  test('documents that are written together keep their own lists, in order, and what else each of them holds', async () => {
    const page = (n: number) => ({ _id: `p${n}`, text: `Straße "${n}" \\ 🎈`, $made: new Date(n) });
    const pagesOf = (i: number) => (i % 5 ? [page(i % 3), null, page(7), page(i % 3), page(i)] : []);
    const bodyOf = (i: number) => ({ title: `${i}`, pages: i === 12 ? undefined : (pagesOf(i) as never) });
    const numbers = Array.from({ length: 50 }, (_, i) => i);
    const ids = await run(() => Sheets.insertMany(numbers.map(size => ({ size, owner: 'before', tags: [size] }))));
    await run(() =>
      Sheets.updateMany({ _id: { in: ids } }, sheet => {
        const i = Number(sheet.size);
        if (i % 7) sheet.body = bodyOf(i) as never;
        if (i % 2) sheet.owner = 'after';
      }),
    );
    for (const id of ids) server.store.cache.remove(`${Sheets.name}/${id}`);
    const found = await run(() => Sheets.find({ _id: { in: ids } }));
    const expected = numbers.map(i => ({
      _id: ids[i],
      size: i,
      owner: i % 2 ? 'after' : 'before',
      tags: [i],
      ...(i % 7 && { body: bodyOf(i) }),
    }));
    expect(found.toSorted((a, b) => Number(a.size) - Number(b.size))).toEqual(expected);
    expect(await run(() => Sheets.count({ owner: 'after' }))).toBe(25);
    await run(() => Sheets.remove({ _id: { in: ids } }));
  });

  test('of many changes that are under way at once, one that is refused takes all back and tells why', async () => {
    const ids = Array.from({ length: 180 }, (_, i) => `crowd${String(i).padStart(3, '0')}`);
    await run(() => Shared.insertMany([...ids, 'taken'].map(_id => ({ _id, name: _id }))));
    const rename = (nameOf: (id: string) => string) =>
      run(() =>
        Shared.updateMany({ _id: { in: ids } }, sheet => {
          sheet.name = nameOf(sheet._id);
        }),
      );
    const renamed = () => run(() => Shared.count({ name: { in: ids.map(id => `new ${id}`) } }));
    const refused = rename(id => (id === 'crowd120' ? 'taken' : `new ${id}`));
    await expect(refused).rejects.toMatchObject({ code: 409 });
    expect(await renamed()).toBe(0);
    await rename(id => `new ${id}`);
    expect(await renamed()).toBe(180);
    await run(() => Shared.remove({}));
  });

  test.each([
    { of: 'documents whose length takes time', Collection: Shared, text: 'long'.repeat(50_000) },
    { of: 'documents with heavy branches', Collection: Sheets, text: 'short' },
  ])('changes of many and of single $of count side by side in one transaction', async ({ Collection, text }) => {
    const ids = Array.from({ length: 30 }, (_, i) => `beside${String(i).padStart(2, '0')}`);
    const body = { title: '', pages: [{ _id: 'p', text: '' }] };
    await run(() => Collection.insertMany(ids.map(_id => ({ _id, name: _id, size: 0, body }))));
    const rise = (sheet: { size?: unknown }) => {
      sheet.size = Number(sheet.size) + 1;
    };
    const riseAll = (owner: string) =>
      Collection.updateMany({ _id: { in: ids } }, sheet => {
        rise(sheet);
        sheet.owner = owner;
        if (sheet.body?.pages[0]) sheet.body.pages[0].text = text;
      });
    await server.transaction(() =>
      Promise.all([riseAll('a'), ...ids.toReversed().map(id => Collection.update(id, rise)), riseAll('b')]),
    );
    for (const id of ids) server.store.cache.remove(`${Collection.name}/${id}`);
    const stored = await run(() => Collection.find({ _id: { in: ids } }));
    expect(stored.map(({ size }) => size)).toEqual(ids.map(() => 3));
    await run(() => Collection.remove({ _id: { in: ids } }));
  });

  test('a branch that was stored before it was heavy outlives a change that is taken back', async () => {
    const body = { title: 'x', pages: [{ _id: 'p', text: 'written by an older version' }] };
    const stored = { _id: 'older', size: 0, body };
    const sql = 'INSERT INTO "test sheets" (_id, doc) VALUES ($1, $2::json)';
    await driver.query(sql, [stored._id, JSON.stringify(stored)]);
    const change = async (size: number, fails: boolean) => {
      await Sheets.update(stored._id, sheet => {
        sheet.size = size;
      });
      if (fails) throw new Error('taken back');
    };
    await run(() => Sheets.findOne(stored._id));
    await expect(server.transaction(() => change(1, true))).rejects.toThrow('taken back');
    await server.transaction(() => change(2, false));
    server.store.cache.remove(`${Sheets.name}/${stored._id}`);
    expect(await run(() => Sheets.findOne(stored._id))).toEqual({ ...stored, size: 2 });
    await run(() => Sheets.remove(stored._id));
  });

  // On PostgreSQL a question that began beside the transaction has a line of its own.
  test.runIf(store === 'the embedded store')('a question ends although its transaction begins beside it', async () => {
    const sheet = { _id: 'asked', owner: 'beside' };
    await run(() => Sheets.insert(sheet));
    server.store.cache.remove(`${Sheets.name}/${sheet._id}`);
    const both = () => Promise.all([Sheets.find({ owner: 'beside' }), Sheets.insert({ _id: 'other' })]);
    expect(await server.transaction(both)).toEqual([[sheet], 'other']);
    await run(() => Sheets.remove({ _id: { in: ['asked', 'other'] } }));
  });

  test('what a transaction asks at once is answered each for itself', () =>
    server
      .transaction(async () => {
        const sizes = Array.from({ length: 20 }, (_, size) => size);
        const ids = await Promise.all(sizes.map(size => Sheets.insert({ size, ...(size % 2 && { tags: [size] }) })));
        const found = await Promise.all(ids.map((_id, i) => (i % 3 ? Sheets.find({ size: i }) : Sheets.find({ _id }))));
        expect(found.map(([sheet]) => sheet?.size)).toEqual(sizes);
        throw new Error('stop');
      })
      .catch(error => expect(error.message).toBe('stop')));

  test('a transaction that fails at its very end leaves nothing and holds nobody up', async () => {
    const record = { last: () => ({ sql: `INSERT INTO calls (id, answer) VALUES ('same', '')`, values: [] }) };
    const insert = (_id: string) => server.transaction(() => Sheets.insert({ _id }), {}, record);
    await insert('first');
    await expect(insert('second')).rejects.toMatchObject({ code: 409 });
    await run(() => Sheets.insert({ _id: 'third' }));
    expect((await run(() => Sheets.find({ _id: { in: ['first', 'second', 'third'] } }))).map(s => s._id)).toEqual([
      'first',
      'third',
    ]);
  });

  test('a bound partition sees its own documents, shared ones included, and gives its name to new ones', async () => {
    const acme = { partition: 'acme' };
    await server.run(async () => {
      await Shared.insert({ _id: 'a' });
      await Shared.insert({ _id: 'b', _groupId: ['other', 'acme'] });
      await Shared.insert({ _id: 'c', _groupId: ['other'] });
    }, acme);
    await run(() => Users.insert({ _id: 'member', group: 'acme' }));
    const seen = await run(() => inPartitionOf('member', () => Shared.find({})));
    expect(seen).toEqual([
      { _id: 'a', _groupId: 'acme' },
      { _id: 'b', _groupId: ['other', 'acme'] },
    ]);
    const alone = { partition: { madeIn: 'acme' } };
    expect(await server.run(() => Shared.find({}), alone)).toMatchObject([{ _id: 'a' }]);
    await server.run(() => Shared.insert({ _id: 'd' }), alone);
    expect((await run(() => Shared.findOne('d')))?._groupId).toBe('acme');
    await run(() => Shared.remove('d'));
    expect(await server.run(() => Shared.remove({}), acme)).toBe(2);
    expect(await run(() => Shared.count())).toBe(1);
  });

  test('a value that has to be unique is refused the second time, as a failure that the caller can read', () =>
    run(async () => {
      await Shared.insert({ name: 'one' });
      await expect(Shared.insert({ name: 'one' })).rejects.toMatchObject({ code: 409 });
      await Shared.insert({ name: null });
      await Shared.insert({});
    }));

  test('hooks run once for each document, in the same transaction, removals in turn', async () => {
    await server.run(async () => {
      const [a, b] = [await Parents.insert({}), await Parents.insert({})];
      for (const parent of [a, a, b]) await Children.insert({ parent });
      await Parents.updateMany({}, () => {}, { dated: true });
      expect(await Parents.findOne(a)).toMatchObject({ seen: 'before+' });
      await Parents.remove(a);
      expect(await Children.count()).toBe(1);
      await Children.insert({ _id: 'stays', parent: b });
      await expect(Parents.remove(b)).rejects.toThrow('stays');
      expect(await Children.count()).toBe(2);
    });
  });

  test('what the change of one document removes is gone, though it was to be changed next', async () => {
    await server.run(async () => {
      await Parents.insertMany(['one', 'two'].map(_id => ({ _id })));
      await Parents.updateMany({ _id: { in: ['one', 'two'] } }, parent => {
        parent.removes = 'two';
      });
      expect(await Parents.findOne('two')).toBeUndefined();
    });
  });

  describe('a filter means the same in the database and in memory', () => {
    const values = [
      undefined,
      null,
      false,
      true,
      -2.5,
      0,
      3,
      1e300,
      new Date(-5),
      new Date(3),
      '',
      '3',
      'a',
      'ä',
      '😀',
      '\uff5e',
      [],
      [3, 'a'],
      {},
      // An index holds no more than the beginning and a digest of these.
      ...['c', 'a', 'b'].map(end => 'x'.repeat(2100) + end),
    ];
    const sheets = values.flatMap((size, i) => [
      { _id: `i${i}`, size, name: size, tags: [size, 'x'], body: { title: size, pages: [] } },
    ]) as unknown as Sheet[];
    const conditions = values.slice(0, 16).flatMap((value): unknown[] => {
      const scalar = value as string;
      if (value === undefined) return [{ in: [] }, { in: [null, 3] }, { contains: 'a' }, { contains: '' }];
      if (value === null) return [null, { not: null }];
      return [
        scalar,
        { not: scalar },
        { in: [scalar, null] },
        { gt: scalar },
        { gte: scalar },
        { lt: scalar },
        { lte: scalar },
        { has: scalar },
        { first: scalar },
      ];
    });

    test.each(['size', 'name', 'tags', 'body.title', 'nowhere.at.all'])('by %s', async path => {
      await server.run(async () => {
        await Sheets.remove({});
        for (const sheet of sheets) await Sheets.insert(sheet);
        const stored = await Sheets.find({});
        for (const condition of conditions) {
          const filters = [{ [path]: condition }, { or: [{ [path]: condition }, { _id: 'i3' }] }] as Filter<Sheet>[];
          for (const filter of filters) {
            const found = (await Sheets.find(filter)).map(sheet => sheet._id);
            expect(found, JSON.stringify(filter)).toEqual(
              stored.filter(sheet => matches(sheet, filter)).map(s => s._id),
            );
          }
        }
        for (const direction of [1, -1] as const) {
          const sort = { [path]: direction };
          const sorted = await Sheets.find({}, { sort, skip: 2, limit: 15 });
          expect(sorted).toEqual(stored.toSorted(order<Sheet>(sort)).slice(2, 17));
        }
      });
    });
  });
});

test.runIf(postgresProgram)('a database where the user may make no tables is refused in plain words', async () => {
  const url = await freshDatabase();
  const driver = await openPostgres(url);
  await driver.script('CREATE ROLE guest LOGIN; REVOKE CREATE ON SCHEMA public FROM PUBLIC');
  await driver.close();
  await expect(openPostgres(url.replace('test@', 'guest@'))).rejects.toThrow('make no tables');
});
