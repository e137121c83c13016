import { observer } from 'mobx-react-lite';
import { lazy, type ReactNode, Suspense } from 'react';
import { currentPage } from '#core/navigation.ts';
import type { RouteName } from '#core/routes.ts';
import { ConnectionError } from '#ui/connection-error.tsx';
import { CentredLoading } from '#ui/layouts.tsx';
import { loadPatiently } from '#ui/load-patiently.ts';
import { componentOf } from './loaded-page.ts';
import { PageBoundary } from './page-boundary.tsx';
import { PageMissing } from './page-missing.tsx';
import { pages } from './pages.ts';
import { PlayerFrame } from './player-frame.tsx';

const RootView = lazy(async () => ({ default: (await loadPatiently(() => import('./root-view.tsx'))).RootView }));
const PlayFrame = lazy(async () => ({ default: (await loadPatiently(() => import('./play-frame.tsx'))).PlayFrame }));
const OfficeFrame = lazy(async () => ({
  default: (await loadPatiently(() => import('./office-frame.tsx'))).OfficeFrame,
}));
const ConsoleFrame = lazy(async () => ({
  default: (await loadPatiently(() => import('./console-frame.tsx'))).ConsoleFrame,
}));

/** The play pages have a banner of their own. */
const EntryFrame = ({ children }: { children: ReactNode }) => (
  <PlayerFrame>
    <ConnectionError />
    {children}
  </PlayerFrame>
);

const frames = { player: EntryFrame, play: PlayFrame, office: OfficeFrame, console: ConsoleFrame, others: RootView };

const Loaded = ({ children }: { children: ReactNode }) => <Suspense fallback={<CentredLoading />}>{children}</Suspense>;

/** The page of the current route, in its frame. */
export const App = observer(() => {
  const { name, path } = currentPage();
  const entry = pages[name as RouteName];
  const Page = entry ? componentOf(entry) : PageMissing;
  const Frame = frames[entry?.frame ?? 'others'];
  return (
    <PageBoundary page={path}>
      <Loaded>
        <Frame>
          <Loaded>
            <Page />
          </Loaded>
        </Frame>
      </Loaded>
    </PageBoundary>
  );
});
