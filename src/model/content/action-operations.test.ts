import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { stores } from '#tests/support/stores.ts';
import '../all.server.ts';
import { makeWorld } from '../testing/world.server.ts';
import {
  addGameTypeEventAction,
  changeGameTypeEventActionSequence,
  duplicateGameTypeEventAction,
  removeActionsForEvent,
  removeGameTypeEventAction,
} from './action-operations.ts';
import { GameTypeEventActions } from './actions.ts';
import { trigger } from './sample-game.ts';
import { GameTypeEvents } from './triggers.ts';

const place = { gameTypeId: 'typeA', gameTypeEventId: 'chain' };

describe.each(stores)('on $store', ({ open }) => {
  let server: Server;
  beforeAll(async () => {
    server = await testServer({ driver: await open() });
    await makeWorld(server);
    await server.run(() =>
      GameTypeEvents.insert({ ...trigger('chain', 'blank'), gameTypeId: 'typeA', _groupId: 'acme' }),
    );
  });
  afterAll(() => server.close());

  const add = (en = '') =>
    callAs(server, 'adminA', addGameTypeEventAction, {
      ...place,
      actionType: 'sendchatmessage',
      genericProperties: { message: { en } },
    });

  /** The actions as play walks them; the order that editors show has to be the same. */
  async function walk() {
    const actions = await server.run(() =>
      GameTypeEventActions.find({ gameTypeEventId: 'chain' }, { sort: { seq: 1 } }),
    );
    expect(actions.map(({ seq }) => seq)).toEqual(actions.map((_, i) => i));
    expect(actions.map(({ nextActions }) => nextActions.default)).toEqual(
      actions.map((_, i) => actions[i + 1]?._id ?? null),
    );
    return actions.map(({ _id, genericProperties }) => ({ _id, text: genericProperties.message?.en }));
  }
  const texts = async () => (await walk()).map(({ text }) => text).join('');

  test('actions follow each other, in a new order and without one of them', async () => {
    for (const text of ['A', 'B', 'C']) await add(text);
    const [a, b, c] = (await walk()).map(({ _id }) => _id) as [string, string, string];
    expect(await callAs(server, 'adminA', changeGameTypeEventActionSequence, [c, a, b])).toBe('ok');
    expect(await texts()).toBe('CAB');
    await callAs(server, 'root', changeGameTypeEventActionSequence, [a, 'gone', b]);
    expect(await texts()).toBe('ABC');
    await callAs(server, 'adminA', removeGameTypeEventAction, b);
    expect(await texts()).toBe('AC');
    await callAs(server, 'adminA', removeActionsForEvent, 'chain');
    expect(await texts()).toBe('');
  });

  test('whatever many authors do at the same moment, the chain stays whole', async () => {
    for (const text of ['A', 'B', 'C', 'D', 'E', 'F']) await add(text);
    const ids = (await walk()).map(({ _id }) => _id);
    const [a = '', b = '', c = '', d = ''] = ids;
    await Promise.all([
      add('x'),
      callAs(server, 'adminA', removeGameTypeEventAction, a),
      callAs(server, 'adminA', changeGameTypeEventActionSequence, ids.toReversed()),
      add('x'),
      callAs(server, 'root', removeGameTypeEventAction, c),
      callAs(server, 'adminA', duplicateGameTypeEventAction, 'typeA', d, ['chain']),
      callAs(server, 'root', changeGameTypeEventActionSequence, [...ids.slice(3), ...ids.slice(0, 3)]),
      add('x'),
      callAs(server, 'adminA', removeGameTypeEventAction, b),
      add('x'),
    ]);
    expect([...(await texts())].toSorted().join('')).toBe('DDEFxxxx');
  });
});
