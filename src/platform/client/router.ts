import { observable, runInAction } from 'mobx';
import { isSame } from '#platform/shared/changes.ts';
import type { NavigationHistory } from './history.ts';

export type Params = Readonly<Record<string, string>>;
export type QueryValues = Readonly<Record<string, string | number | boolean | null | undefined>>;

/** A page as it is shown. Without a route of its own an address has an empty name. */
export interface Visit {
  readonly name: string;
  readonly path: string;
  /** The parameters in the path, and those that the enter hook added. */
  readonly params: Params;
  readonly query: Params;
  /** A value that the navigation carried beside the address: a picture just taken, for example. */
  readonly state: unknown;
}

export interface Target {
  name: string;
  params?: Params;
  query?: QueryValues;
  state?: unknown;
}

/**
 * Runs before a page shows and knows the page that was shown before. It may send the visitor elsewhere, or add
 * parameters that the path doesn't name.
 */
export type EnterHook = (
  next: Visit,
  previous: Visit | undefined,
) => { redirect: Target } | { params: Params } | undefined;

export interface Route {
  /** Segments that begin with ":" are parameters; one that also ends with "?" may be left out. */
  path: string;
  enter?: EnterHook;
}

const nowhere: Visit = { name: '', path: '', params: {}, query: {}, state: undefined };

const isSameVisit = ({ state, ...a }: Visit, { state: other, ...b }: Visit) => state === other && isSame(a, b);

/** The page's routes by name, and the one that is shown. */
export class Router<R extends Route = Route> {
  readonly #current = observable.box<Visit>(nowhere, { deep: false, equals: isSameVisit });
  readonly #stop: () => void;
  /** The page before the one that is shown. */
  #previous?: Visit;

  constructor(
    readonly routes: Readonly<Record<string, R>>,
    readonly history: NavigationHistory,
    /** Runs before each route's own hook. */
    readonly enter?: EnterHook,
  ) {
    this.#stop = history.listen(() => this.#follow());
    this.#follow();
  }

  /** Observed. */
  get current(): Visit {
    return this.#current.get();
  }

  get route(): R | undefined {
    return this.#routeNamed(this.current.name);
  }

  /** Parameters that the path doesn't name are dropped. */
  hrefTo(name: string, params: Params = {}, query: QueryValues = {}): string {
    const route = this.#routeNamed(name);
    if (!route) throw new Error(`There is no route ${name}.`);
    const path = route.path.replace(/\/:(\w+)(\??)/g, (_, key: string, optional: string) => {
      const value = params[key];
      if (!value && !optional) throw new Error(`The route ${name} needs ${key}.`);
      return value ? `/${encodeURIComponent(value)}` : '';
    });
    const given = Object.entries(query).filter(([, value]) => value !== undefined && value !== null);
    const search = new URLSearchParams(given.map(([key, value]) => [key, String(value)])).toString();
    return (path || '/') + (search && `?${search}`);
  }

  navigate(name: string, params?: Params, query?: QueryValues, state?: unknown): void {
    this.#go({ name, params, query, state }, 'push');
  }

  /** Like `navigate`, but the way back leads past the present page. */
  replace(name: string, params?: Params, query?: QueryValues, state?: unknown): void {
    this.#go({ name, params, query, state }, 'replace');
  }

  /** Goes to an address when it belongs to a route, and tells whether it does. */
  open(address: string): boolean {
    const { name, params, query } = this.#visitAt(address, undefined);
    if (name) this.navigate(name, params, query);
    return name !== '';
  }

  back(): void {
    this.history.back();
  }

  close(): void {
    this.#stop();
  }

  #routeNamed(name: string): R | undefined {
    return Object.hasOwn(this.routes, name) ? this.routes[name] : undefined;
  }

  /** The history has moved: shows where it stands. */
  #follow(): void {
    const visit = this.#visitAt(this.history.address, this.history.state);
    const { next, href } = this.#entered(visit);
    if (href) this.history.replace(href, next.state);
    this.#show(next);
  }

  #go(target: Target, how: 'push' | 'replace'): void {
    const asked = this.hrefTo(target.name, target.params, target.query);
    const { next, href = asked } = this.#entered(this.#visitAt(asked, target.state));
    this.history[href === this.history.address ? 'replace' : how](href, next.state);
    this.#show(next);
  }

  #show(next: Visit): void {
    this.#previous = this.#before(next);
    runInAction(() => this.#current.set(next));
  }

  /** The page that a visit comes from. The same page with another query comes from where it came from. */
  #before(next: Visit): Visit | undefined {
    if (next.path === this.current.path) return this.#previous;
    return this.current === nowhere ? undefined : this.current;
  }

  /** Where a visit ends after all hooks, with its address when that is another one. */
  #entered(visit: Visit): { next: Visit; href?: string } {
    let next = visit;
    let href: string | undefined;
    for (let turns = 0; turns < 10; turns++) {
      const moved = this.#hooked(next, this.#before(next));
      if (!('redirect' in moved)) return { next: moved, href };
      const { name, params, query, state } = moved.redirect;
      href = this.hrefTo(name, params, query);
      next = this.#visitAt(href, state);
    }
    throw new Error(`The routes send each other in circles, from ${visit.name} to ${next.name}.`);
  }

  #hooked(visit: Visit, previous: Visit | undefined): Visit | { redirect: Target } {
    let next = visit;
    for (const hook of [this.enter, this.#routeNamed(visit.name)?.enter]) {
      const change = hook?.(next, previous);
      if (change && 'redirect' in change) return change;
      if (change) next = { ...next, params: { ...next.params, ...change.params } };
    }
    return next;
  }

  #visitAt(address: string, state: unknown): Visit {
    const { pathname, searchParams } = new URL(address, 'http://page');
    const query = Object.fromEntries(searchParams);
    for (const [name, { path }] of Object.entries(this.routes)) {
      const params = paramsIn(path, pathname);
      if (params) return { name, path: pathname, params, query, state };
    }
    return { ...nowhere, path: pathname, query, state };
  }
}

/** The parameters of an address that fits the path. */
function paramsIn(path: string, address: string): Params | undefined {
  const wanted = path.split('/').filter(Boolean);
  const given = address.split('/').filter(Boolean);
  if (given.length > wanted.length) return undefined;
  const params: [string, string][] = [];
  for (const [i, segment] of wanted.entries()) {
    const value = given[i];
    const [, key, optional] = /^:(\w+)(\??)$/.exec(segment) ?? [];
    if (value === undefined ? !optional : !key && segment !== value) return undefined;
    if (key && value !== undefined) params.push([key, decoded(value)]);
  }
  return Object.fromEntries(params);
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
