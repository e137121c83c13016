import './map-page.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { PageParts } from '#ui/if-drawable.tsx';
import { useBeginAtTop } from './begin-at-top.ts';

interface MapPageProps {
  map?: ReactNode;
  /** The panel on the other side of the map; on a narrow screen at the end. */
  left?: ReactNode;
  /** The panel beside the map, or below it on a narrow screen. */
  children?: ReactNode;
}

/** A page with a map as large as the screen and panels that scroll by themselves. */
export const MapPage = observer(({ map, left, children }: MapPageProps) => {
  useBeginAtTop();
  return (
    <main className={left ? 'office-map-page two-panels' : 'office-map-page'}>
      {map && (
        <div className="office-map">
          <PageParts>{map}</PageParts>
        </div>
      )}
      {children && (
        <div className="office-panel">
          <PageParts>{children}</PageParts>
        </div>
      )}
      {left && (
        <div className="office-panel left">
          <PageParts>{left}</PageParts>
        </div>
      )}
    </main>
  );
});
