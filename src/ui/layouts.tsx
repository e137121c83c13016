import './template.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { LatePart } from './late-part.tsx';
import { Loading } from './loading.tsx';

interface LayoutProps {
  children: ReactNode;
}

/** A plain frame of full height. */
export const CommonLayout = observer(({ children }: LayoutProps) => <div className="common-layout">{children}</div>);

/** The frame of pages that are one form: the edition's logo above it. */
export const FormLayout = observer(({ children }: LayoutProps) => (
  <div className="common-layout">
    <main className="form-layout">
      <div id="gameLogoLogin" />
      {children}
    </main>
  </div>
));

/** Fills a screen that has nothing to show yet. */
export const CentredLoading = observer(() => (
  <div id="loading" className="common-layout">
    <Loading size="large" color="orange-stroke stroke-lighten-1" />
    <LatePart />
  </div>
));
