import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { textsReady } from '#core/i18n/i18n.ts';
import { GameleaderLayout } from '#gameleader/layout/gameleader-layout.tsx';
import { GroupPage } from '#gameleader/layout/group-page.tsx';
import { Kit } from '#ui/kit/kit.tsx';
import { RootView } from './root-view.tsx';

await textsReady('hosts');

const Layout = observer(({ children }: { children: ReactNode }) => (
  <Kit>
    <GameleaderLayout>{children}</GameleaderLayout>
  </Kit>
));

/** The frame of the game leader's console: it stays while its pages change. */
export const ConsoleFrame = observer(({ children }: { children: ReactNode }) => (
  <RootView layout={Layout}>
    <GroupPage>{children}</GroupPage>
  </RootView>
));
