import type { ReactNode } from 'react';
import { AdminLayout } from '#admin/layout/admin-layout.tsx';
import { textsReady } from '#core/i18n/i18n.ts';
import { Kit } from '#ui/kit/kit.tsx';
import { RootView } from './root-view.tsx';

await textsReady('office');

const Layout = ({ children }: { children: ReactNode }) => (
  <Kit>
    <AdminLayout>{children}</AdminLayout>
  </Kit>
);

/** The frame of the back office: it stays while its pages change. */
export const OfficeFrame = ({ children }: { children: ReactNode }) => <RootView layout={Layout}>{children}</RootView>;
