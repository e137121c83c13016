import './map-page.css';
import type { ReactNode } from 'react';

interface MapPageProps {
  map?: ReactNode;
  /** What stands beside the map, or below it on a narrow screen. */
  children: ReactNode;
}

/** A page with a map as large as the screen and a panel that scrolls by itself. */
export const MapPage = ({ map, children }: MapPageProps) => (
  <main className="office-map-page">
    {map && <div className="office-map">{map}</div>}
    <div className="office-panel">{children}</div>
  </main>
);
