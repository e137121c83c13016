import { backRoute, type RouteName, routes, successorOf } from '#core/routes.ts';
import type { NavigationHistory } from '#platform/client/history.ts';
import { clientState, createPageRouter, pageClient, pageRouter } from '#platform/client/page.ts';
import type { EnterHook, Target, Visit } from '#platform/client/router.ts';
import { isRecord } from '#platform/shared/filters.ts';
import { activeTeam } from '#ui/client-state.ts';
import { isAdmin } from '#ui/rights.ts';

/** Signs out and leads to the door through which this person came in. */
function leave(): Target {
  const door: RouteName = isAdmin() ? 'adminLogin' : 'login';
  pageClient().logout();
  return { name: door };
}

/**
 * Keeps players in their game: a browser's back button, as pockets press it, leads from the map to the questions for a
 * new team. The way out is in the settings.
 */
function backIntoGame(name: string, previous: Visit | undefined): Target | undefined {
  const isBefore = name === 'disclaimer_new' || name === 'onboarding_new';
  const isLeft = previous?.name.startsWith('play.') && previous.name !== 'play.settings_new';
  return isBefore && isLeft && clientState.get(activeTeam)
    ? { name: 'play.home_new', params: previous?.params }
    : undefined;
}

function enter({ name, params, query, state }: Visit, previous: Visit | undefined): ReturnType<EnterHook> {
  if (name === 'logout') return { redirect: leave() };
  const game = backIntoGame(name, previous);
  if (game) return { redirect: game };
  const successor = successorOf(name);
  if (successor) return { redirect: { name: successor, params, query, state } };
  if (name === 'PasswordResetWithToken' || name === 'AddressProof') {
    return isRecord(state) && typeof state.token === 'string'
      ? { params: { token: state.token } }
      : { redirect: { name: name === 'AddressProof' ? 'home' : 'PasswordReset' } };
  }
  const back = backRoute(name, previous?.name);
  return back && { params: { backRoute: back } };
}

/** A page that stands within another one has a history and an enter hook of its own. */
export function startRouter(hook: EnterHook = enter, history?: NavigationHistory): void {
  createPageRouter(Object.fromEntries(Object.entries(routes).map(([name, path]) => [name, { path }])), hook, history);
}

/** Opens the page that does what a link in a mail is for, with the link's token. */
export const openWithToken = (name: 'PasswordResetWithToken' | 'AddressProof', token: string): void =>
  pageRouter().replace(name satisfies RouteName, {}, {}, { token });
