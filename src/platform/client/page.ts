import { type Collection, provideLive } from '#platform/shared/collection.ts';
import { type Operation, provideCaller } from '#platform/shared/operation.ts';
import { providePublicSettings } from '#platform/shared/settings.ts';
import { type Client, type ClientOptions, createClient } from './client.ts';
import { keepLoginCookie } from './cookie.ts';
import { isPageHeld } from './held-page.ts';
import { browserHistory, followLinks, type NavigationHistory } from './history.ts';
import { type EnterHook, type Route, Router } from './router.ts';
import type { ClientState, StateKey } from './state.ts';
import { pageStorage } from './storage.ts';
import { answerAt } from './way-to-server.ts';

let present: Client | undefined;

/** Makes the page's one client: `Collection.live`, operations, `publicSettings` and `clientState` work through it. */
export function createPageClient(options: Partial<ClientOptions> = {}): Client {
  const client = createClient({
    url: location.origin,
    storage: pageStorage('localStorage'),
    tab: pageStorage('sessionStorage'),
    reload: () => location.reload(),
    ...options,
  });
  present = client;
  provideLive(collection => client.live(collection as Collection<never>));
  provideCaller((operation, args) => client.call(operation as Operation<unknown[]>, ...args));
  providePublicSettings(() => client.settings);
  keepLoginCookie(client);
  return client;
}

export function pageClient(): Client {
  if (!present) throw new Error('No client runs on this page.');
  return present;
}

/**
 * Loads the page anew because somebody asks for it: only while the server gives it, else the page would be lost. What
 * stands before a server that starts again answers with a page of its own.
 */
export async function loadAnewInReach(): Promise<void> {
  const answer = await answerAt(location.href, 5000);
  if (!answer || answer.status >= 500) return;
  const client = pageClient();
  // Whoever is asked first may stay: the calls that wait belong to this page until it goes.
  if (isPageHeld()) addEventListener('pagehide', () => client.handOver(), { once: true });
  if (isPageHeld() || !client.loadAnew()) location.reload();
}

/** The state of the page's client. */
export const clientState: Pick<ClientState, 'get' | 'set' | 'follow' | 'isKept'> = {
  get: <T>(key: StateKey<T>) => pageClient().state.get(key),
  set: <T>(key: StateKey<T>, value: T | undefined) => pageClient().state.set(key, value),
  follow: key => pageClient().state.follow(key),
  isKept: key => pageClient().state.isKept(key),
};

let router: Router | undefined;

/** Makes the page's one router, which follows the browser's history, or the one given, and the links on the page. */
export function createPageRouter<R extends Route>(
  routes: Readonly<Record<string, R>>,
  enter?: EnterHook,
  history: NavigationHistory = browserHistory(),
): Router<R> {
  const made = new Router(routes, history, enter);
  followLinks(address => made.open(address));
  router = made;
  return made;
}

export function pageRouter(): Router {
  if (!router) throw new Error('This page has no routes.');
  return router;
}
