import './legal-page.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { CommonLayout } from '#ui/layouts.tsx';

/** A page of plain text. */
export const LegalPage = observer(({ children }: { children: ReactNode }) => (
  <CommonLayout>
    <main className="legal-page" lang="en">
      {children}
    </main>
  </CommonLayout>
));
