/*
 * Checks the router against an in-memory history, with a small route table whose enter hooks add a
 * parameter or redirect. One test opens addresses cold and looks at the resulting page. The other
 * drives a single router through a chain of moves, so each step depends on the history that the
 * earlier ones left.
 */
import { autorun } from 'mobx';
import { expect, test } from 'vitest';
import { memoryHistory } from './history.ts';
import { type Route, Router } from './router.ts';

const backTo = (backRoute: string) => ({ params: { backRoute } });

const routes: Record<string, Route> = {
  home: { path: '/' },
  login: { path: '/login' },
  play: { path: '/play/:_id' },
  list: { path: '/play/:_id/assignments/', enter: () => backTo('play') },
  item: {
    path: '/play/:_id/assignments/:_eventId',
    // Opened directly there is no previous page, so the way back is the list; only coming from
    // another route, such as play, gives play.
    enter: (_, previous) => backTo(previous && previous.name !== 'list' ? 'play' : 'list'),
  },
  credits: { path: '/credits/:_t?/:_s?' },
  secret: { path: '/secret', enter: () => ({ redirect: { name: 'login', query: { from: 'secret' } } }) },
  round: { path: '/round', enter: () => ({ redirect: { name: 'round' } }) },
};

// Paths are split before decoding, so p%2F1 stays one segment and becomes p/1; a lone % that can't
// be decoded is kept.
test.each([
  ['/', 'home', {}],
  ['/play/g1/assignments', 'list', { _id: 'g1', backRoute: 'play' }],
  [
    '/play/g1/assignments/t1---p%2F1?skipAnimation=true',
    'item',
    { _id: 'g1', _eventId: 't1---p/1', backRoute: 'list' },
  ],
  ['/credits/x1', 'credits', { _t: 'x1' }],
  ['/play/100%', 'play', { _id: '100%' }],
  ['/secret', 'login', {}],
  ['/nowhere/at/all', '', {}],
])('the address %s shows %s', (address, name, params) => {
  expect(new Router(routes, memoryHistory(address)).current).toMatchObject({ name, params });
});

test('moving on, back and elsewhere', () => {
  const router = new Router(routes, memoryHistory('/play/g1'));
  const shown: string[] = [];
  autorun(() => shown.push(`${router.current.name} ← ${router.current.params.backRoute ?? ''}`));
  const picture = { size: 5, open: () => {} };
  router.navigate('item', { _id: 'g1', _eventId: 't1', other: 'x' }, { skipAnimation: true, none: undefined }, picture);
  expect(router.history.address).toBe('/play/g1/assignments/t1?skipAnimation=true');
  expect(router.current).toMatchObject({ params: { backRoute: 'play' }, query: { skipAnimation: 'true' } });
  expect(router.current.state).toBe(picture);
  router.navigate('list', { _id: 'g1' });
  router.navigate('item', { _id: 'g1', _eventId: 't1' });
  // The address is unchanged, so the entry is replaced and the observer doesn't run: one back then
  // reaches the list.
  router.navigate('item', { _id: 'g1', _eventId: 't1' });
  router.back();
  // Credits takes the list's entry, so the next back lands on the first item.
  router.replace('credits');
  expect(router.history.address).toBe('/credits');
  router.back();
  expect(shown).toEqual([
    'play ← ',
    'item ← play',
    'list ← play',
    'item ← list',
    'list ← play',
    'credits ← ',
    'item ← play',
  ]);
  expect(router.open('/play/g2')).toBe(true);
  expect(router.open('/files/a.pdf')).toBe(false);
  expect(router.current.params).toEqual({ _id: 'g2' });
  expect(() => router.hrefTo('play')).toThrow('_id');
  // The route redirects to itself, and the router gives up after ten turns.
  expect(() => router.navigate('round')).toThrow('circles');
});
