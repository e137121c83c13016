import type { RouteName } from '#core/routes.ts';
import type { EnterHook, Target } from '#platform/client/router.ts';
import type { ExamplePage } from '#ui/theme-preview.ts';
import { getDemoAssignment, getDemoGroup } from './demo-game.ts';

/** The route of each page of the preview in the players' interface. */
const routeOf = {
  main: 'play.home_new',
  compass: 'play.home_new',
  items: 'play.assignments_new.item_new',
  chat: 'play.inbox_new',
  general: 'play.settings_new',
} as const satisfies Record<ExamplePage, RouteName>;

const pages = Object.keys(routeOf) as ExamplePage[];

const isShownAt = (page: ExamplePage, route: string) => routeOf[page] === route;

/** The page that shows at a route; where two do, the one that was wanted. */
export const pageAt = (route: string, wanted: ExamplePage): ExamplePage =>
  isShownAt(wanted, route) ? wanted : (pages.find(page => isShownAt(page, route)) ?? 'main');

export const targetOf = (page: ExamplePage): Target => ({
  name: routeOf[page],
  params: { _id: getDemoGroup()._id, _eventId: getDemoAssignment().eventId },
});

/** Keeps people who tap around among the pages of the preview. */
export const stayInPreview: EnterHook = ({ name }, previous) => {
  if (isShownAt('main', name)) return undefined;
  if (name === 'play.assignments_new') return { redirect: targetOf('items') };
  if (pages.some(page => isShownAt(page, name))) return { params: { backRoute: routeOf.main } };
  return { redirect: targetOf(pageAt(previous?.name ?? '', 'main')) };
};
