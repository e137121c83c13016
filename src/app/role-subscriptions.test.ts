import { expect, test } from 'vitest';
import { type Viewer, wantedSubscriptions } from './role-subscriptions.ts';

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
const themesAlone = [['Themes', null, 'acme']];

const forAdmin = (partition: string, games: unknown[], shownId?: string) => [
  ['Icons'],
  ...(shownId ? [['Icons', shownId]] : []),
  ['Themes', null, partition],
  ['Users'],
  ['Games', ...games, partition],
  ['GameTypes', partition],
  ['ARItems', partition],
  ['Transactions', partition],
  ['Integrations'],
  ['GameSettings'],
  ['BillingTags', partition],
];

const forLeader = (groupId: string | null, limit: number, days: number, theme: string | null) => [
  ['Groups', null, groupId, limit, days, 'acme'],
  ['Teams', groupId, null, null, null, 'acme'],
  ['OpenReviews', groupId, 'acme'],
  ['Icons', groupId],
  ['Themes', theme],
  ['Answers', groupId],
  ['Messages', groupId],
  ['Uploads', groupId],
  ['unread-message-count', groupId, true, true],
];

const forPlayer = (team: string | null, groupId: string | null, theme: string | null) => [
  ['Groups', null, null, null, null, 'acme'],
  ['Teams', team, null, null, null, 'acme'],
  ['TeamsList', 'acme'],
  ['Icons'],
  ['Themes', theme, 'acme'],
  ['Alerts', team],
  ['unread-message-count', team],
  ['Messages', groupId, team, 'acme'],
];

test.each<[string, Viewer, unknown[][]]>([
  ['nobody', { ...viewer(''), user: undefined }, [['Themes', null, null]]],
  ['an admin', viewer('admin'), forAdmin('acme', [null, null])],
  ['staff at a customer', viewer('root', { selectedAdminGroup: 'bolt' }), forAdmin('bolt', [null, null])],
  ['an admin with a filter', viewer('admin', { gameTypeFilter: 'type1' }), forAdmin('acme', [null, 'type1'])],
  ['an admin who wants all', viewer('admin', { gameTypeFilter: 'all' }), forAdmin('acme', [null, null])],
  [
    'the booking settings, whatever the filter',
    viewer('admin', { gameTypeFilter: 'type1', ...onPage('gametype.api') }),
    forAdmin('acme', [null, null]),
  ],
  ['an edited Location', viewer('admin', onPage('game.rollout.edit', 'l1')), forAdmin('acme', ['l1', null], 'l1')],
  ['an edited game type', viewer('admin', onPage('gametype.edit', 'type1')), forAdmin('acme', [null, null], 'type1')],
  [
    'a game leader who chooses',
    viewer('gameleader', { groupsLimit: 1050, maxDays: 6 }),
    forLeader(null, 1050, 6, null),
  ],
  [
    'a game leader in a group',
    viewer('gameleader', {
      ...onPage('gameleaderDashboard', 'g1'),
      findGroup: id => (id === 'g1' ? group : undefined),
    }),
    forLeader('g1', 50, 1, 'blue'),
  ],
  [
    'a host in the own group',
    viewer('gameleader', { scope: 'g1', ...onPage('gameleaderDashboard', 'g1') }),
    forLeader('g1', 50, 1, null),
  ],
  ['a host elsewhere', viewer('gameleader', { scope: 'g1', ...onPage('gameleaderDashboard', 'g2') }), themesAlone],
  ['a player before the group is here', viewer('group'), forPlayer(null, null, null)],
  [
    'a player with a team',
    viewer('group', {
      activeTeam: 't1',
      findGroup: which => (typeof which === 'object' && which.groupName === 'Tour' ? group : undefined),
    }),
    forPlayer('t1', 'g1', 'blue'),
  ],
])('%s', (_who, who, wanted) => {
  expect(wantedSubscriptions(who)).toEqual(wanted);
});

test('who is admin and game leader works as an admin in the office, and leads games on the console', () => {
  const both = { group: 'acme', roles: [{ role: 'gameleader' }, { role: 'admin' }] };
  expect(wantedSubscriptions({ ...viewer(''), user: both })).toEqual(forAdmin('acme', [null, null]));
  const onConsole = { ...viewer(''), user: both, ...onPage('gameleaderChecks', 'g1') };
  expect(wantedSubscriptions(onConsole)).toEqual(forLeader('g1', 50, 1, null));
});
