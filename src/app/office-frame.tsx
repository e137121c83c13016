import { autorun, when } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect } from 'react';
import { AdminLayout } from '#admin/layout/admin-layout.tsx';
import { textsReady } from '#core/i18n/i18n.ts';
import { pageClient } from '#platform/client/page.ts';
import { chooseOfficeLanguage, followOwnLanguage, keepOfficeLanguage } from '#ui/interface-language.ts';
import { Kit } from '#ui/kit/kit.tsx';
import { currentPage } from '#ui/navigation.ts';
import { PageBoundary } from './page-boundary.tsx';
import { RootView } from './root-view.tsx';

chooseOfficeLanguage();
void textsReady('office');
// The account is waited for: most say which language they want.
await when(() => !pageClient().loggingIn);
followOwnLanguage();
chooseOfficeLanguage();
await textsReady('office');

// A page that can't be drawn leaves the menu, and with it the way to all others.
const Layout = observer(({ children }: { children: ReactNode }) => (
  <Kit>
    <AdminLayout>
      <PageBoundary page={currentPage().path}>{children}</PageBoundary>
    </AdminLayout>
  </Kit>
));

/** The frame of the back office: it stays while its pages change. */
export const OfficeFrame = observer(({ children }: { children: ReactNode }) => {
  // Logins and settings choose the language anew.
  useEffect(() => {
    return autorun(chooseOfficeLanguage);
  }, []);
  useEffect(() => {
    return autorun(keepOfficeLanguage);
  }, []);
  return <RootView layout={Layout}>{children}</RootView>;
});
