import './lines.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

/** A short list, each line of it an `li` with buttons at its end. */
export const Lines = observer(({ children }: { children: ReactNode }) => <ul className="office-lines">{children}</ul>);
