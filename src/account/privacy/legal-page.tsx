import './legal-page.css';
import type { ReactNode } from 'react';
import { CommonLayout } from '#ui/layouts.tsx';

/** A page of plain text. */
export const LegalPage = ({ children }: { children: ReactNode }) => (
  <CommonLayout>
    <main className="legal-page" lang="en">
      {children}
    </main>
  </CommonLayout>
);
