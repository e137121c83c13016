/*
 * Checks which subscriptions wantedSubscriptions gives to a viewer, depending on role, page,
 * filter and the groups that have arrived. The table builds each viewer from shared defaults,
 * overrides the facts that matter and names subscriptions that must be in the result. The last
 * test compares whole lists, for people whom no role fits.
 */
import { expect, test } from 'vitest';
import { published } from '#model/published.ts';
import type { Wanted } from '#platform/shared/publications.ts';
import { type Viewer, wantedSubscriptions } from './role-subscriptions.ts';

/**
 * What is in more comes last and replaces whole defaults, the user and the page included. A scope
 * goes into the role; without one the role has no scope property at all.
 */
const viewer = (role: string, more: Partial<Viewer> & { scope?: string } = {}): Viewer => ({
  user: { username: 'Tour', group: 'acme', roles: [{ role, ...(more.scope && { scope: more.scope }) }] },
  page: { name: 'adminMain', params: {} },
  groupsLimit: 50,
  maxDays: 1,
  findGroup: () => undefined,
  ...more,
});

const onPage = (name: string, _id?: string): Pick<Viewer, 'page'> => ({ page: { name, params: _id ? { _id } : {} } });
const group = { _id: 'g1', game: { genericProperties: { gameTypeTheme: 'blue' } } } as ReturnType<Viewer['findGroup']>;
/**
 * Two roles at once: the page alone decides which of them counts.
 */
const both = { group: 'acme', roles: [{ role: 'gameleader' }, { role: 'admin' }] };
const partition = 'acme';
const { Games, GameTypes, Groups, Icons, Messages, Teams, Themes } = published;

/** The subscriptions that tell a case from its neighbours; pages of a role get more. */
test.each<[string, Viewer, Wanted[]]>([
  ['an admin', viewer('admin'), [Games({ partition }), GameTypes({ partition })]],
  ['staff at a customer', viewer('root', { selectedAdminGroup: 'bolt' }), [GameTypes({ partition: 'bolt' })]],
  ['an admin with a filter', viewer('admin', { gameTypeFilter: 'type1' }), [Games({ gameTypeId: 'type1', partition })]],
  ['an admin who wants all', viewer('admin', { gameTypeFilter: 'all' }), [Games({ partition })]],
  [
    'the booking settings, whatever the filter',
    viewer('admin', { gameTypeFilter: 'type1', ...onPage('gametype.api') }),
    [Games({ partition })],
  ],
  [
    'an edited Location',
    viewer('admin', onPage('game.rollout.edit', 'l1')),
    [Games({ locationId: 'l1', partition }), Icons({ shownId: 'l1' })],
  ],
  [
    'an edited game type',
    viewer('admin', onPage('gametype.edit', 'type1')),
    [Games({ partition }), Icons({ shownId: 'type1' })],
  ],
  [
    'a game leader who chooses',
    viewer('gameleader', { groupsLimit: 1050, maxDays: 6 }),
    [Groups({ limit: 1050, maxDays: 6, partition })],
  ],
  [
    'a game leader in a group',
    viewer('gameleader', {
      ...onPage('gameleaderDashboard', 'g1'),
      // Game leaders look a group up by its id, taken from the page.
      findGroup: id => (id === 'g1' ? group : undefined),
    }),
    [Teams({ teamOrGroup: 'g1' }), Themes({ themeId: 'blue' })],
  ],
  [
    'a host in the own group',
    viewer('gameleader', { scope: 'g1', ...onPage('gameleaderDashboard', 'g1') }),
    [Teams({ teamOrGroup: 'g1' })],
  ],
  ['a player before the group is here', viewer('group'), [Groups({ partition }), Messages()]],
  [
    'a player with a team',
    viewer('group', {
      activeTeam: 't1',
      // Players have no id to go by: their username, Tour, is the name of the group.
      findGroup: which => (typeof which === 'object' && which.groupName === 'Tour' ? group : undefined),
    }),
    [Messages({ groupId: 'g1', teamId: 't1' }), Themes({ themeId: 'blue', partition })],
  ],
  ['who is admin and game leader, in the office', { ...viewer(''), user: both }, [GameTypes({ partition })]],
  [
    'who is admin and game leader, on the console',
    { ...viewer(''), user: both, ...onPage('gameleaderChecks', 'g1') },
    [Teams({ teamOrGroup: 'g1' })],
  ],
])('%s', (_who, who, wanted) => {
  // Order and further entries don't matter here, so a case can't prove that a subscription is
  // absent.
  expect(wantedSubscriptions(who)).toEqual(expect.arrayContaining(wanted));
});

test('who has no role here gets themes alone', () => {
  // The role holds for g1 but the page shows g2, so it doesn't count.
  const elsewhere = viewer('gameleader', { scope: 'g1', ...onPage('gameleaderDashboard', 'g2') });
  expect(wantedSubscriptions(elsewhere)).toEqual([Themes({ partition })]);
  // Without a user the partition is null, and the result must equal themes asked for without
  // arguments.
  expect(wantedSubscriptions({ ...viewer(''), user: undefined })).toEqual([Themes()]);
});
