import { expect, test } from 'vitest';
import { memoryHistory } from '#platform/client/history.ts';
import { Router } from '#platform/client/router.ts';
import { backRoute, type RouteName, routes, successorOf } from './routes.ts';

const router = new Router(
  Object.fromEntries(Object.entries(routes).map(([name, path]) => [name, { path }])),
  memoryHistory(),
);

const params = {
  _id: 'a',
  _eventId: 't1---p1',
  _messageId: 'm',
  _team: 'b',
  _event: 'c',
  _gameId: 'd',
  _groupId: 'e',
};

test('each route is reached at its own address', () => {
  for (const name of Object.keys(routes)) {
    router.open(router.hrefTo(name, { ...params, _date: '01012027' }));
    expect(router.current.name).toBe(name);
  }
});

test.each<[RouteName, string | undefined, string | undefined]>([
  ['play.assignments_new.item_new', 'play.assignments_new', 'play.assignments_new'],
  ['play.assignments_new.item_new', undefined, 'play.assignments_new'],
  ['play.assignments_new.item_new', 'play.home_new', 'play.home_new'],
  ['play.assignments_new.item_new', 'play.inbox_new', 'play.home_new'],
  ['play.assignments_new', 'play.assignments_new.item_new', 'play.home_new'],
  ['play.home_new', 'play.settings_new', undefined],
])('the back button of %s, opened from %s, leads to %s', (name, previous, back) => {
  expect(backRoute(name, previous)).toBe(back);
});

test('an older address names all that its successor needs, and leads there at once', () => {
  for (const name of Object.keys(routes)) {
    const successor = successorOf(name);
    if (!successor) continue;
    router.open(router.hrefTo(name, params));
    router.navigate(successor, router.current.params);
    expect([router.current.name, successorOf(successor)]).toEqual([successor, undefined]);
  }
});
