import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { textsReady } from '#core/i18n/i18n.ts';
import type { RouteWithPage } from '#core/routes.ts';
import { CentredLoading } from '#ui/layouts.tsx';
import { type Loadable, loadable } from '#ui/loadable.tsx';
import { currentPage } from '#ui/navigation.ts';
import { PageBoundary } from './page-boundary.tsx';
import { PageMissing } from './page-missing.tsx';
import { type PageEntry, pages } from './pages.ts';
import { EntryFrame, PlayerLoading } from './player-frame.tsx';

const forPlayers = { waiting: PlayerLoading, givesUp: true };
const forOthers = { waiting: CentredLoading, givesUp: true };

const frames = {
  play: loadable(async () => ({ default: (await import('./play-frame.tsx')).PlayFrame }), forPlayers),
  office: loadable(async () => ({ default: (await import('./office-frame.tsx')).OfficeFrame }), forOthers),
  console: loadable(async () => ({ default: (await import('./console-frame.tsx')).ConsoleFrame }), forOthers),
  others: loadable(async () => ({ default: (await import('./root-view.tsx')).RootView }), forOthers),
};

const known = new Map<PageEntry, Loadable<object>>();

/** The page of an entry: the same component each time, so that its state lives on between routes that share it. */
function pageOf(entry: PageEntry): Loadable<object> {
  const isPlayers = entry.frame === 'player' || entry.frame === 'play';
  const load = async () => {
    const [loaded] = await Promise.all([entry.load?.(), textsReady(...(entry.texts ?? []))]);
    return { default: loaded?.default ?? (() => null) };
  };
  const page = known.get(entry) ?? loadable(load, isPlayers ? forPlayers : forOthers);
  known.set(entry, page);
  return page;
}

const entryOf = (route: string): PageEntry | undefined => pages[route as RouteWithPage];

/** The frame around an entry's page, where that has a file of its own, and the page. */
function partsOf(entry: PageEntry | undefined): Pick<Loadable<never>, 'prepare'>[] {
  const frame = entry?.frame ?? 'others';
  return [frame === 'player' ? undefined : frames[frame], entry && pageOf(entry)].filter(part => part !== undefined);
}

/** Loads the page of a route, and its frame, before it shows. One that fails to load is tried again then. */
export function preparePage(route: string): void {
  for (const part of partsOf(entryOf(route))) part.prepare().catch(error => console.warn(error));
}

/** The pages within a game lie in one file, so all are loaded with the first. */
const playPages = Object.keys(pages).filter(route => entryOf(route)?.frame === 'play');

/** The page of the current route, in its frame. */
export const App = observer(() => {
  const { name, path } = currentPage();
  const entry = entryOf(name);
  const frame = entry?.frame ?? 'others';
  const Page = entry ? pageOf(entry) : PageMissing;
  const Frame = frame === 'player' ? EntryFrame : frames[frame];

  // The pages that its reader opens next load when this one is here.
  useEffect(() => {
    const next = entry?.next ?? (entry?.frame === 'play' ? playPages : []);
    const [first] = partsOf(entry);
    first?.prepare().then(
      () => next.forEach(preparePage),
      () => {}, // A page that fails to load tells of it where it shows.
    );
  }, [entry]);

  return (
    <PageBoundary page={path}>
      <Frame>
        <Page />
      </Frame>
    </PageBoundary>
  );
});
