import './page-body.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { PageParts } from '#ui/if-drawable.tsx';

interface PageBodyProps {
  /** The page is as wide as the screen, for tables and several columns. */
  wide?: boolean;
  children: ReactNode;
}

/** The content of a page, in a column that reads well. A map or a chat that fills the whole page does without. */
export const PageBody = observer(({ wide, children }: PageBodyProps) => {
  const body = useRef<HTMLDivElement>(null);
  // The frame around the page stays, and stands where the one before was left.
  useLayoutEffect(() => void body.current?.closest('main')?.scrollTo(0, 0), []);
  return (
    <div ref={body} className={wide ? 'console-body wide' : 'console-body'}>
      <PageParts>{children}</PageParts>
    </div>
  );
});
