import './page-body.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { PageParts } from '#ui/if-drawable.tsx';

interface PageBodyProps {
  /** For tables and several columns: as wide as the screen. */
  wide?: boolean;
  children: ReactNode;
}

/** What a page shows, in a column that reads well. A map or a chat that fills the whole page does without. */
export const PageBody = observer(({ wide, children }: PageBodyProps) => {
  const body = useRef<HTMLDivElement>(null);
  // The frame around it stays, and stands where the page before was left.
  useLayoutEffect(() => void body.current?.closest('main')?.scrollTo(0, 0), []);
  return (
    <div ref={body} className={wide ? 'console-body wide' : 'console-body'}>
      <PageParts>{children}</PageParts>
    </div>
  );
});
