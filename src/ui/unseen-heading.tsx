import './unseen-heading.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

/** Names a page that shows no heading: in the window's title, and for those who can't see the screen. */
export const UnseenHeading = observer(({ children }: { children: ReactNode }) => (
  <h1 className="unseen-heading">{children}</h1>
));
