import './map-page.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { useBeginAtTop } from './begin-at-top.ts';

interface MapPageProps {
  map?: ReactNode;
  /** What stands on the other side of the map; on a narrow screen at the end. */
  left?: ReactNode;
  /** What stands beside the map, or below it on a narrow screen. */
  children?: ReactNode;
}

/** A page with a map as large as the screen and panels that scroll by themselves. */
export const MapPage = observer(({ map, left, children }: MapPageProps) => {
  useBeginAtTop();
  return (
    <main className={left ? 'office-map-page two-panels' : 'office-map-page'}>
      {map && <div className="office-map">{map}</div>}
      {children && <div className="office-panel">{children}</div>}
      {left && <div className="office-panel left">{left}</div>}
    </main>
  );
});
