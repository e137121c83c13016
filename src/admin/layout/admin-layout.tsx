import './admin-layout.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { AccessDenied } from '#ui/access-denied.tsx';
import { isAdmin } from '#ui/rights.ts';
import { AdminMenu } from './admin-menu.tsx';
import { OldThemesNotice } from './old-themes-notice.tsx';
import { useFeatureFlags } from './use-feature-flags.ts';
import { WarningBars } from './warning-bars.tsx';

/** Stands around every page of the back office, and lets in only those who may use it. */
export const AdminLayout = observer(({ children }: { children: ReactNode }) => {
  useFeatureFlags();
  if (!isAdmin()) return <AccessDenied />;
  return (
    <div className="office">
      <AdminMenu />
      <WarningBars />
      <OldThemesNotice />
      {children}
    </div>
  );
});
