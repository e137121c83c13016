import { observer } from 'mobx-react-lite';
import { type ReactNode, Suspense, useEffect } from 'react';
import { textsReady } from '#core/i18n/i18n.ts';
import { currentPage } from '#core/navigation.ts';
import type { RouteName } from '#core/routes.ts';
import { CentredLoading } from '#ui/layouts.tsx';
import { OnDemand, Shown } from './on-demand.tsx';
import { PageBoundary } from './page-boundary.tsx';
import { PageMissing } from './page-missing.tsx';
import { type PageEntry, pages } from './pages.ts';
import { EntryFrame, PlayerLoading } from './player-frame.tsx';

const frames = {
  play: new OnDemand(async () => (await import('./play-frame.tsx')).PlayFrame),
  office: new OnDemand(async () => (await import('./office-frame.tsx')).OfficeFrame),
  console: new OnDemand(async () => (await import('./console-frame.tsx')).ConsoleFrame),
  others: new OnDemand(async () => (await import('./root-view.tsx')).RootView),
};

const known = new Map<PageEntry, OnDemand>();

/** The page of an entry: the same one each time, so that what it shows lives on between routes that share it. */
function pageOf(entry: PageEntry): OnDemand {
  const page =
    known.get(entry) ??
    new OnDemand(async () => {
      const [loaded] = await Promise.all([entry.load?.(), textsReady(...(entry.texts ?? []))]);
      return loaded?.default ?? (() => null);
    });
  known.set(entry, page);
  return page;
}

const entryOf = (route: string): PageEntry | undefined => pages[route as RouteName];

/** Loads the page of a route, and the frame around it, before it shows. What fails now is tried again then. */
export function preparePage(route: string): void {
  const entry = entryOf(route);
  const frame = entry?.frame ?? 'others';
  const parts = [frame === 'player' ? undefined : frames[frame], entry && pageOf(entry)];
  for (const part of parts) part?.prepare().catch(error => console.warn(error));
}

/** One file holds them all: to have them ready costs nothing. */
const playPages = Object.keys(pages).filter(route => entryOf(route)?.frame === 'play');

/** Stands beside a page or its frame, and so waits until that has loaded. */
function Ahead({ entry }: { entry: PageEntry | undefined }) {
  const next = entry?.next ?? (entry?.frame === 'play' ? playPages : undefined);
  useEffect(() => next?.forEach(preparePage), [next]);
  return null;
}

/** The page of the current route, in its frame. */
export const App = observer(() => {
  const { name, path } = currentPage();
  const entry = entryOf(name);
  const frame = entry?.frame ?? 'others';
  const isPlayers = frame === 'player' || frame === 'play';
  const load = (part: ReactNode) => (
    <Suspense fallback={isPlayers ? <PlayerLoading /> : <CentredLoading />}>{part}</Suspense>
  );
  const ahead = <Ahead entry={entry} />;
  const page = load(
    <>
      {entry ? <Shown part={pageOf(entry)} /> : <PageMissing />}
      {frame === 'player' && ahead}
    </>,
  );
  return (
    <PageBoundary page={path}>
      {frame === 'player' ? (
        <EntryFrame>{page}</EntryFrame>
      ) : (
        load(
          <>
            <Shown part={frames[frame]}>{page}</Shown>
            {ahead}
          </>,
        )
      )}
    </PageBoundary>
  );
});
