import './admin-map.css';
import { ActionIcon, Button } from '@mantine/core';
import Minus from 'lucide-react/icons/minus';
import Plus from 'lucide-react/icons/plus';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import type { Position } from '#core/geometry.ts';
import { globals } from '#core/globals.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { isSameOnMap } from '#core/map-shapes.ts';
import { mapboxStyles } from '#core/styles/map-styles.ts';
import { clientState } from '#platform/client/page.ts';
import { stateKey } from '#platform/client/state.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { type Circle, MapCircles } from '#ui/map/map-circles.tsx';
import { MapMarker } from '#ui/map/map-marker.tsx';
import { MapView, useMap } from '#ui/map/map-view.tsx';
import { useNorthUp } from '#ui/map/use-north-up.ts';
import { useLasting } from '#ui/use-lasting.ts';
import { bringIntoView } from './bring-into-view.ts';
import { currentPos } from './current-pos.ts';
import { Geocoding } from './geocoding.tsx';
import { IconMarker } from './icon-marker.tsx';

const satMap = stateKey<boolean>('satMap', { keep: 'device', initial: false });

/** A Location or a trigger on the map. */
export interface MarkerEntry {
  id: string;
  latlng: Position;
  iconId: string | null | undefined;
  /** The address of the picture for what has no icon. */
  otherwise?: string;
  /** Pixels of the icon's longer side. */
  iconSize?: number;
  /** The trigger's radius in metres, as authors enter it: gives the marker a circle. */
  radius?: number;
  caption: string;
}

const hasCircle = (entry: MarkerEntry): entry is MarkerEntry & Circle => !!entry.radius;

/** Whether markers can stay: names, icons and sizes alone are no reason to draw the map anew. */
const isSameDrawing = (next: readonly MarkerEntry[], drawn: readonly MarkerEntry[]): boolean =>
  next.length === drawn.length && next.every(({ id }, i) => id === drawn[i]?.id) && isSameOnMap(next, drawn);

/** Moves the target position to where the map is clicked, or to its middle by the Enter key. */
function useTargeting(): void {
  const { map } = useMap();
  useEffect(() => {
    const canvas = map.getCanvas();
    const take = (at: Position) => clientState.set(currentPos, { lat: at.lat, lng: at.lng });
    // A click on a marker is a click on the map, too.
    const clicked = map.on('click', ({ originalEvent, lngLat }) => {
      if (originalEvent.target === canvas) take(lngLat.wrap());
    });
    const press = ({ key }: KeyboardEvent) => key === 'Enter' && take(map.getCenter().wrap());
    canvas.addEventListener('keydown', press);
    canvas.ariaLabel = i18n.__('admin_map_help');
    return () => {
      clicked.unsubscribe();
      canvas.removeEventListener('keydown', press);
    };
  }, [map]);
}

/** Shows where the target position is, once it has left the place at which the map began, and keeps it in view. */
const Target = observer(({ start }: { start: Position }) => {
  const { map } = useMap();
  const target = clientState.get(currentPos);
  const [hasMoved, setMoved] = useState(false);
  useEffect(() => {
    if (!target || target === start) return;
    setMoved(true);
    bringIntoView(map, target);
  }, [map, target, start]);
  return (
    target &&
    hasMoved && (
      <MapMarker at={target} className="map-target">
        <img src="/images/target.png" alt="" width="32" height="32" />
      </MapMarker>
    )
  );
});

const Controls = observer(() => {
  const { map } = useMap();
  useNorthUp();
  useTargeting();
  return (
    <ActionIcon.Group orientation="vertical" className="map-zoom">
      <ActionIcon variant="default" aria-label={i18n.__('admin_map_zoom_in')} onClick={() => map.zoomIn()}>
        <Plus size={18} aria-hidden />
      </ActionIcon>
      <ActionIcon variant="default" aria-label={i18n.__('admin_map_zoom_out')} onClick={() => map.zoomOut()}>
        <Minus size={18} aria-hidden />
      </ActionIcon>
    </ActionIcon.Group>
  );
});

const StyleButton = observer(() => {
  const isSatellite = clientState.get(satMap);
  return (
    <Button
      id="mapStyleButton"
      className="map-style"
      variant="default"
      size="xs"
      onClick={() => clientState.set(satMap, !isSatellite)}
    >
      {isSatellite ? fixed.normalMap : fixed.satelliteMap}
    </Button>
  );
});

interface AdminMapProps {
  markers: readonly MarkerEntry[];
  /** The content of a marker's pop-up; `close` ends it. */
  popup(entry: MarkerEntry, close: () => void): ReactNode;
  onOpen?(entry: MarkerEntry): void;
  /** Where the map begins while no target position is known. */
  start?: Position;
  /** Further parts of the map. */
  children?: ReactNode;
}

/** The map of the back office, with its search for places. It follows the target position, and sets it. */
export const AdminMap = observer(({ markers, popup, onOpen, start, children }: AdminMapProps) => {
  const { MAPBOX_API_KEY_NEW, MAPBOX_MAP_NEW, MAPBOX_MAP_SAT } = publicSettings();
  const isSatellite = clientState.get(satMap);
  // Pictures from above need a style or a key for them.
  const hasPictures = !!(MAPBOX_MAP_SAT ?? MAPBOX_API_KEY_NEW);
  const showsPictures = isSatellite && hasPictures;
  const look = mapboxStyles[showsPictures ? 'satellite' : 'default'];
  const drawn = useLasting(markers, isSameDrawing);
  const circles = useMemo(() => drawn.filter(hasCircle), [drawn]);

  const [first] = useState(
    () => clientState.get(currentPos) ?? start ?? { lat: globals.DEFAULT_POS_LAT, lng: globals.DEFAULT_POS_LNG },
  );
  useEffect(() => {
    if (!clientState.get(currentPos)) clientState.set(currentPos, first);
  }, [first]);

  return (
    <>
      <MapView
        id="admin-map-canvas"
        className="adminMap"
        center={first}
        zoom={globals.DEFAULT_ZOOM}
        styles={[showsPictures ? MAPBOX_MAP_SAT : MAPBOX_MAP_NEW, look?.url]}
        accessToken={MAPBOX_API_KEY_NEW}
        isDark={showsPictures}
      >
        <MapCircles circles={circles} colour={look?.polyColor ?? '#000'} opacity={look?.polyOpacity ?? 0.1} />
        {children}
        {drawn.map(entry => (
          <IconMarker
            // A marker that moves or grows is a new one: its pop-up closes.
            key={[entry.id, entry.latlng.lat, entry.latlng.lng, entry.radius].join()}
            at={entry.latlng}
            iconId={entry.iconId}
            otherwise={entry.otherwise}
            iconSize={entry.iconSize}
            label={entry.caption}
            popup={close => popup(entry, close)}
            onOpen={() => onOpen?.(entry)}
          />
        ))}
        <Target start={first} />
        <Controls />
      </MapView>
      <Geocoding />
      {hasPictures && <StyleButton />}
    </>
  );
});
