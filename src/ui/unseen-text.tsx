import './unseen-heading.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

/** Says to people who can't see it what others read from a place, a colour or a sound. */
export const UnseenText = observer(({ role, children }: { role?: 'status'; children: ReactNode }) => (
  <span className="unseen-heading" role={role}>
    {children}
  </span>
));
