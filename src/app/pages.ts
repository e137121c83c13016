/*
 * Ties each route that has a page to the module that draws it, the frame around it, the text packs
 * it needs and the pages to load ahead. It is a table of data: the imports stand inside functions,
 * so reading an entry loads nothing until its load is called. That call resolves to a module whose
 * default export is the component. An entry's next holds route names, which lead back into the
 * same table.
 */
import type { FunctionComponent } from 'react';
import type { TextPack } from '#core/i18n/keys.ts';
import type { RouteName, RouteWithPage } from '#core/routes.ts';

/**
 * Every field is optional, so whoever reads an entry must cope without each of them: home has a
 * load and no frame, while play.home_new has a frame and no load. The component from load gets no
 * props of its own, so a page has to find its parameters elsewhere. A name in next may belong to
 * an entry without load, and then there is no page module to fetch ahead.
 */
export interface PageEntry {
  /**
   * Loads the page when somebody opens it. Routes that share an entry share the page as it stands; one whose frame says
   * it all has none.
   */
  load?(): Promise<{ default: FunctionComponent }>;
  /** Texts beside those for players. */
  texts?: readonly TextPack[];
  /**
   * "player": the newer player interface. "play": its pages within a game, over the map. "office": the back office,
   * under its menu. "console": the game leaders' pages. All but players' pages stand in the root view, with the data of
   * their reader's role.
   */
  frame?: 'player' | 'play' | 'office' | 'console';
  /** The pages that its readers open next: they load while people read this one. */
  next?: readonly RouteName[];
}

/**
 * The Record type keeps the table whole: a route without an entry fails the type check, and so
 * does an entry for an unknown route. Some routes import the same module from separate entries,
 * such as gametype.create and gametype.edit, or the two password reset routes; the module is
 * evaluated once, but each entry has a load function of its own. Pages without a frame name the
 * packs they need themselves: group.print lists office and hosts, whereas the theme pages, which
 * stand in the office frame, list hosts alone.
 */
export const pages: Record<RouteWithPage, PageEntry> = {
  home: { load: () => import('./home.tsx') },
  login: { load: () => import('#player/login/login-page.tsx'), frame: 'player', next: ['disclaimer_new'] },
  signIn: { load: () => import('#player/login/sign-in-page.tsx'), frame: 'player' },
  register: { load: () => import('#player/login/register-page.tsx'), frame: 'player' },
  loginOauth: { load: () => import('#player/login/booking-login-page.tsx'), frame: 'player' },
  oauthConfirm: { load: () => import('#player/login/booking-confirmation-page.tsx'), frame: 'player' },
  disclaimer_new: {
    // The login page names this route in its next, so the module may be here before anybody opens
    // it. This entry in turn names onboarding_new, so each page on the way in prepares the one
    // after it.
    load: () => import('#player/onboarding/disclaimer-page.tsx'),
    frame: 'player',
    next: ['onboarding_new', 'play.home_new'],
  },
  onboarding_new: {
    // The route of a single assignment is named here, not the list: assignment-page.tsx is the
    // module that loads ahead, while assignment-list.tsx waits until it is opened.
    load: () => import('#player/onboarding/onboarding-page.tsx'),
    frame: 'player',
    next: ['play.home_new', 'play.assignments_new.item_new'],
  },
  results: { load: () => import('#player/results/results-page.tsx'), frame: 'player' },
  'play.home_new': { frame: 'play' },
  'play.assignments_new': { load: () => import('#player/assignments/assignment-list.tsx'), frame: 'play' },
  'play.assignments_new.item_new': { load: () => import('#player/assignments/assignment-page.tsx'), frame: 'play' },
  'play.camera_select_new': { load: () => import('#player/assignments/camera-sheet.tsx'), frame: 'play' },
  'play.inbox_new': { load: () => import('#player/chat/chat-page.tsx'), frame: 'play' },
  'play.properties_new': { load: () => import('#player/scores/property-page.tsx'), frame: 'play' },
  'play.qr_scanner_new': { load: () => import('#player/triggers/qr-event-scan.tsx'), frame: 'play' },
  'play.ranking_new': { load: () => import('#player/scores/ranking-page.tsx'), frame: 'play' },
  'play.settings_new': { load: () => import('#player/settings/settings-page.tsx'), frame: 'play' },
  'play.timers_new': { load: () => import('#player/timers/timer-page.tsx'), frame: 'play' },
  'play.triggers': { load: () => import('#player/triggers/trigger-page.tsx'), frame: 'play' },
  gameleaderGroupSelection: { load: () => import('#gameleader/groups/group-selection.tsx'), frame: 'console' },
  gameleaderDashboard: { load: () => import('#gameleader/map/track-map-page.tsx'), frame: 'console' },
  gameleaderChecks: { load: () => import('#gameleader/checks/checks-page.tsx'), frame: 'console' },
  gameleaderChecksDetails: { load: () => import('#gameleader/checks/check-details-page.tsx'), frame: 'console' },
  gameleaderEventsOverview: { load: () => import('#gameleader/triggers/triggers-page.tsx'), frame: 'console' },
  gameleaderInfoOverview: { load: () => import('#gameleader/group/info-page.tsx'), frame: 'console' },
  gameleaderSettingsOverview: { load: () => import('#gameleader/group/settings-page.tsx'), frame: 'console' },
  gameleaderLiveLog: { load: () => import('#gameleader/live-log/live-log-page.tsx'), frame: 'console' },
  gameleaderScoresOverview: { load: () => import('#gameleader/scores/scores-page.tsx'), frame: 'console' },
  gameleaderStatsOverview: { load: () => import('#gameleader/statistics/statistics-page.tsx'), frame: 'console' },
  gameleaderMessagesOverview: { load: () => import('#gameleader/messages/messages-page.tsx'), frame: 'console' },
  gameleaderMessagesToTeam: { load: () => import('#gameleader/messages/team-chat-page.tsx'), frame: 'console' },
  adminMain: { load: () => import('#admin/home/admin-main.tsx'), frame: 'office' },
  'game.rollout.create': { load: () => import('#admin/locations/new-location-page.tsx'), frame: 'office' },
  'game.rollout.edit': { load: () => import('#admin/locations/location-page.tsx'), frame: 'office' },
  adminSettings: { load: () => import('#admin/settings/admin-settings.tsx'), frame: 'office' },
  adminStatsDetails: { load: () => import('#admin/stats/admin-stats-details.tsx'), frame: 'office' },
  adminCredits: { load: () => import('#admin/credits/admin-credits.tsx'), frame: 'office' },
  'gametype.create': { load: () => import('#admin/gametype/game-type-page.tsx'), frame: 'office' },
  'gametype.edit': { load: () => import('#admin/gametype/game-type-page.tsx'), frame: 'office' },
  'theme.create': { load: () => import('#admin/theme/theme-page.tsx'), texts: ['hosts'], frame: 'office' },
  'theme.edit': { load: () => import('#admin/theme/theme-page.tsx'), texts: ['hosts'], frame: 'office' },
  'ar.items.overview': { load: () => import('#admin/media/ar-items-overview.tsx'), frame: 'office' },
  'gametype.api': { load: () => import('#admin/groups/booking/booking-settings-page.tsx'), frame: 'office' },
  'gametype.push-updates': { load: () => import('#admin/push/push-updates.tsx'), frame: 'office' },
  adminUpdates: { load: () => import('#admin/updates/admin-updates.tsx'), frame: 'office' },
  'group.print': { load: () => import('#gameleader/print/group-print.tsx'), texts: ['office', 'hosts'] },
  privacy: { load: () => import('#account/privacy/privacy-policy.tsx') },
  cookies: { load: () => import('#account/privacy/cookies.tsx') },
  AccountStatus: { load: () => import('#account/account-status.tsx') },
  PasswordReset: { load: () => import('#account/password-reset.tsx') },
  PasswordResetWithToken: { load: () => import('#account/password-reset.tsx') },
  AddressProof: { load: () => import('#account/address-proof.tsx') },
  ProcessingAgreement: { load: () => import('#account/processing-agreement.tsx'), texts: ['office'] },
  adminLogin: { load: () => import('#account/admin-login.tsx'), texts: ['office'] },
};
