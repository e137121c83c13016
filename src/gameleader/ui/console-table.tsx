import './console-table.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

/** A table in a frame. The theme colours its rows. */
export const ConsoleTable = observer(({ className, children }: { className: string; children: ReactNode }) => (
  <div className={`console-table ${className}`}>
    <table>{children}</table>
  </div>
));
