import './map-panel.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

interface MapPanelProps {
  icon?: string;
  /** What the panel is about. */
  children: ReactNode;
  /** Signs at the right, beside the buttons. */
  visibility?: ReactNode;
  buttons: ReactNode;
}

/** A bar over the map with the buttons for a trigger or team. */
export const MapPanel = observer(({ icon, children, visibility, buttons }: MapPanelProps) => (
  <section className="map-panel">
    <span className="map-panel-icon">{icon && <img src={icon} alt="" />}</span>
    <div className="map-panel-text">{children}</div>
    <div className="map-panel-visibility">{visibility}</div>
    <div className="map-panel-buttons">{buttons}</div>
  </section>
));
