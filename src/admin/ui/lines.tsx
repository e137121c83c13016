import './lines.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

interface LinesProps {
  /** There may be hundreds of lines: they move within their frame, so that people get to the fields below. */
  isLong?: boolean;
  children: ReactNode;
}

/** A list, each line of it an `li` with buttons at its end. */
export const Lines = observer(({ isLong, children }: LinesProps) => (
  <ul className="office-lines" data-long={isLong}>
    {children}
  </ul>
));
