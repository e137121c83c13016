import type { RouteName, RouteParameters } from '#core/routes.ts';
import { pageRouter } from '#platform/client/page.ts';
import type { Params, QueryValues, Visit } from '#platform/client/router.ts';

type Given<Name extends RouteName> = RouteParameters<Name> & Readonly<Record<string, string | undefined>>;

/** What follows a route's name: the parameters of its path, when it has any, and a query. */
export type Way<Name extends RouteName> = keyof RouteParameters<Name> extends never
  ? [params?: Given<Name>, query?: QueryValues]
  : [params: Given<Name>, query?: QueryValues];

/** The page that is shown. Observed. */
export const currentPage = (): Visit => pageRouter().current;

export const goTo = <Name extends RouteName>(name: Name, ...[params, query]: Way<Name>): void =>
  pageRouter().navigate(name, params as Params, query);

/** The address of a page within this site, for links. */
export const pathTo = <Name extends RouteName>(name: Name, ...[params, query]: Way<Name>): string =>
  pageRouter().hrefTo(name, params as Params, query);

/** Goes where the page's back button leads; nowhere from a page without one. */
export function goBack(): void {
  const { backRoute, _id = '' } = currentPage().params;
  if (backRoute) pageRouter().navigate(backRoute, { _id });
}
