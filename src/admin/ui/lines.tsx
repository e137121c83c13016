import './lines.css';
import type { ReactNode } from 'react';

/** A short list, each line of it an `li` with buttons at its end. */
export const Lines = ({ children }: { children: ReactNode }) => <ul className="office-lines">{children}</ul>;
