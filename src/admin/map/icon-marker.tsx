import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useState } from 'react';
import type { Position } from '#core/geometry.ts';
import { globals } from '#core/globals.ts';
import { Icons } from '#model/office/icons.ts';
import { clientState } from '#platform/client/page.ts';
import { calculateDimensions } from '#ui/images.ts';
import { MapMarker } from '#ui/map/map-marker.tsx';
import { useMap } from '#ui/map/map-view.tsx';
import { sizeOfMarker } from '#ui/map/marker-size.ts';
import { bringIntoView } from './bring-into-view.ts';
import { currentPos } from './current-pos.ts';

/** Height by width of a picture, once it is loaded. */
function useAspect(url: string | undefined): number | undefined {
  const [loaded, setLoaded] = useState<{ url: string; aspect: number }>();
  useEffect(() => {
    if (!url) return;
    let isOver = false;
    calculateDimensions(url)
      .then(({ width, height }) => isOver || setLoaded({ url, aspect: height / width }))
      .catch(error => console.warn(`The icon ${url} can't be shown.`, error));
    return () => {
      isOver = true;
    };
  }, [url]);
  return loaded?.url === url ? loaded?.aspect : undefined;
}

interface IconMarkerProps {
  at: Position;
  iconId: string | null | undefined;
  /** The address of the picture for what has no icon. */
  otherwise?: string;
  /** Pixels of the picture's longer side. */
  iconSize?: number;
  label: string;
  popup(close: () => void): ReactNode;
  onOpen?(): void;
}

/** An icon on the map, with a pop-up that takes the target position there. Without its picture there is none. */
export const IconMarker = observer((props: IconMarkerProps) => {
  const { at, iconId, otherwise, iconSize, label, popup, onOpen } = props;
  const { map } = useMap();
  const url = iconId ? Icons.live.findOne(iconId)?.url : otherwise;
  const aspect = useAspect(url);
  if (!url || aspect === undefined) return null;
  const open = () => {
    clientState.set(currentPos, { lat: at.lat, lng: at.lng });
    // The target position may have been here already.
    bringIntoView(map, at);
    onOpen?.();
  };
  return (
    <MapMarker at={at} label={label} popup={popup} popupAnchor="bottom" onOpen={open}>
      <img src={url} alt="" style={{ display: 'block', ...sizeOfMarker(aspect, iconSize || globals.IMG_SIZE_MAX) }} />
    </MapMarker>
  );
});
