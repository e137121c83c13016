import './solid-icon.css';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';

/** A symbol that an author has named, as large and in the colour of the text around it. */
export const SolidIcon = observer(({ name }: { name: string }) => (
  <span
    className="solidIcon"
    style={{ '--symbol': `url("/symbols/${encodeURIComponent(name)}.svg")` } as CSSProperties}
  />
));
