/**
 * Every page's path under its route name. Segments that begin with ":" are parameters; one that also ends with "?" may
 * be left out. An address that fits two paths belongs to the first.
 */
export const routes = {
  home: '/',
  logout: '/logout',

  // Players, in the newer interface. `_id` is the group.
  login: '/login',
  register: '/register',
  // The booking platform sends people back to this address with "bokun" behind it.
  loginOauth: '/oauth/',
  oauthConfirm: '/oauth/bokun',
  disclaimer_new: '/disclaimer',
  onboarding_new: '/onboarding',
  'play.home_new': '/play/:_id',
  'play.triggers': '/play/:_id/triggers',
  'play.inbox_new': '/play/:_id/chat/',
  'play.assignments_new': '/play/:_id/assignments/',
  'play.assignments_new.item_new': '/play/:_id/assignments/:_eventId',
  'play.camera_select_new': '/play/:_id/camera-select',
  'play.qr_scanner_new': '/play/:_id/qr-scanner',
  'play.properties_new': '/play/:_id/properties',
  'play.timers_new': '/play/:_id/timers',
  'play.ranking_new': '/play/:_id/ranking',
  'play.settings_new': '/play/:_id/settings',
  results: '/results',

  // Players, in the older interface: its door, and addresses that lead on as `successors` tells.
  signIn: '/sign-in',
  newerLogin: '/new/login',
  'play.disclaimer': '/group/disclaimer',
  teamSelection: '/group/team',
  'play.home': '/group/:_id',
  'play.settings': '/group/:_id/settings',
  'play.timers': '/group/:_id/timers',
  'play.inbox': '/group/:_id/inbox',
  'play.inbox.item': '/group/:_id/inbox/:_eventId',
  'play.messages': '/group/:_id/messages',
  'play.messages.item': '/group/:_id/messages/:_messageId',
  'play.scores': '/group/:_id/scores',
  'play.properties': '/group/:_id/properties',

  // Game leaders. `_id` is the group.
  gameleaderGroupSelection: '/gameleader',
  gameleaderDashboard: '/gameleader/:_id',
  gameleaderChecks: '/gameleader/:_id/checks',
  gameleaderChecksDetails: '/gameleader/:_id/checks/:_team/:_event',
  gameleaderEventsOverview: '/gameleader/:_id/triggers',
  gameleaderLiveLog: '/gameleader/:_id/log',
  gameleaderMessagesOverview: '/gameleader/:_id/messages',
  gameleaderMessagesToTeam: '/gameleader/:_id/messages/:_team',
  gameleaderScoresOverview: '/gameleader/:_id/scores',
  gameleaderStatsOverview: '/gameleader/:_id/statistics',
  gameleaderSettingsOverview: '/gameleader/:_id/settings',
  gameleaderInfoOverview: '/gameleader/:_id/info',

  // The back office.
  adminMain: '/admin',
  adminLogin: '/admin/login',
  adminSettings: '/admin/settings',
  adminUpdates: '/admin/updates',
  adminCredits: '/admin/credits/:_t?/:_s?',
  adminStatsDetails: '/admin/statistics/:_date',
  'gametype.create': '/admin/gametype/create',
  'gametype.api': '/admin/gametype/api',
  'gametype.edit': '/admin/gametype/:_id/edit',
  'gametype.push-updates': '/admin/gametype/:_id/push-updates',
  'game.rollout.create': '/admin/game/rollout/create',
  'game.rollout.edit': '/admin/game/rollout/:_id/edit',
  'theme.create': '/admin/theme/create',
  'theme.edit': '/admin/theme/:_id/edit',
  'group.print': '/admin/game/:_gameId/group/:_groupId/print',
  'ar.items.overview': '/admin/ar-items',

  // Accounts.
  privacy: '/privacy',
  cookies: '/cookies',
  PasswordReset: '/password-reset',
  // The parameter `token` of these travels beside the address: nobody finds it in a log.
  PasswordResetWithToken: '/password-reset/new',
  AddressProof: '/confirm-address',
  AccountStatus: '/account-status',
  ProcessingAgreement: '/processing-agreement',
} as const satisfies Record<string, string>;

export type RouteName = keyof typeof routes;

type NamesIn<Path> = Path extends `${string}/:${infer Name}/${infer Rest}`
  ? Name | NamesIn<`/${Rest}`>
  : Path extends `${string}/:${infer Name}`
    ? Name
    : never;
type Needed<Name> = Name extends `${string}?` ? never : Name;

/** The parameters that a route's path needs; others may come along and are dropped. */
export type RouteParameters<Name extends RouteName> = {
  readonly [K in Needed<NamesIn<(typeof routes)[Name]>>]: string;
};

const playPage = 'play.home_new';

/**
 * Both player interfaces share their pages: the theme of a game decides how these look. So the addresses of the older
 * interface, which apps, messages and people know, lead to the pages of the same purpose.
 */
const successors = {
  newerLogin: 'login',
  'play.disclaimer': 'disclaimer_new',
  teamSelection: 'onboarding_new',
  'play.home': playPage,
  'play.settings': 'play.settings_new',
  'play.timers': 'play.timers_new',
  'play.inbox': 'play.assignments_new',
  'play.inbox.item': 'play.assignments_new.item_new',
  'play.messages': 'play.inbox_new',
  'play.messages.item': 'play.inbox_new',
  'play.scores': 'play.ranking_new',
  'play.properties': 'play.properties_new',
} as const satisfies Partial<Record<RouteName, RouteName>>;

/** The routes at which people stay; all others lead on at once. */
export type RouteWithPage = Exclude<RouteName, 'logout' | keyof typeof successors>;

/** The page that an address now leads to, when that isn't its own. */
export const successorOf = (name: string): RouteName | undefined =>
  Object.hasOwn(successors, name) ? successors[name as keyof typeof successors] : undefined;

/** The page to which the back button of a page leads, with the same group. */
const backRoutes: Partial<Record<RouteName, RouteName>> = {
  'play.triggers': playPage,
  'play.inbox_new': playPage,
  'play.assignments_new': playPage,
  'play.camera_select_new': playPage,
  'play.qr_scanner_new': playPage,
  'play.properties_new': playPage,
  'play.timers_new': playPage,
  'play.ranking_new': playPage,
  'play.settings_new': playPage,
  gameleaderChecksDetails: 'gameleaderChecks',
  gameleaderMessagesToTeam: 'gameleaderMessagesOverview',
};

/** `previous` is the route that was shown before, if any. */
export function backRoute(name: string, previous?: string): RouteName | undefined {
  if (name === 'play.assignments_new.item_new') {
    // After a reload it isn't known from which page the player came: mostly from the list.
    return previous && previous !== 'play.assignments_new' ? playPage : 'play.assignments_new';
  }
  return Object.hasOwn(backRoutes, name) ? backRoutes[name as RouteName] : undefined;
}
