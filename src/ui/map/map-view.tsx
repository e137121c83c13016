import { observer } from 'mobx-react-lite';
import { type CSSProperties, createContext, type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import type { Position } from '#core/geometry.ts';
import { pageClient } from '#platform/client/page.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { loadRenderer } from './load-renderer.ts';
import { showStyle } from './map-style.ts';
import { stylesToAsk, webAddress } from './mapbox-addresses.ts';
import { groundColour, plainStyle, provideSquares } from './plain-style.ts';

type Renderer = typeof import('./renderer.ts');

/** A map on which can be drawn, and what draws on it. */
export interface DrawnMap {
  map: InstanceType<Renderer['MapLibreMap']>;
  renderer: Renderer;
}

const MapContext = createContext<DrawnMap | undefined>(undefined);

/** The map around this component. */
export function useMap(): DrawnMap {
  const drawn = useContext(MapContext);
  if (!drawn) throw new Error('This component belongs on a map.');
  return drawn;
}

interface MapViewProps {
  id?: string;
  className?: string;
  style?: CSSProperties;
  /** Where the map begins. */
  center: Position;
  zoom: number;
  /** Addresses of map styles, the best first; without any that can be loaded the ground is plain. */
  styles: readonly (string | undefined)[];
  accessToken?: string;
  /** What is drawn on this map is light. */
  isDark?: boolean;
  /** Show as soon as the map can be drawn on. */
  children?: ReactNode;
}

/** A map. Its renderer is loaded when the first one is shown. */
export const MapView = observer(
  ({ center, zoom, styles, accessToken, isDark = false, children, ...element }: MapViewProps) => {
    const place = useRef<HTMLDivElement>(null);
    const [drawn, setDrawn] = useState<DrawnMap>();
    const look = isDark ? 'dark' : 'light';

    // biome-ignore lint/correctness/useExhaustiveDependencies: where it begins counts once.
    useEffect(() => {
      const container = place.current;
      let isGone = false;
      let map: DrawnMap['map'] | undefined;
      const start = (renderer: Renderer) => {
        if (isGone || !container) return;
        const made = new renderer.MapLibreMap({
          container,
          center,
          zoom,
          style: plainStyle(look),
          attributionControl: { compact: false },
        });
        map = made;
        provideSquares(made);
        made.once('load', () => setDrawn({ map: made, renderer }));
      };
      loadRenderer()
        .then(start)
        .catch(error => console.warn('The map can’t be loaded.', error));
      return () => {
        isGone = true;
        map?.remove();
      };
    }, []);

    const addresses = stylesToAsk(styles, accessToken, publicSettings().OPEN_MAPS_URL).join('\n');
    useEffect(() => {
      if (!drawn) return;
      drawn.map.setTransformRequest(url => ({ url: webAddress(url, accessToken) }));
      const onReconnect = (listener: () => void) => pageClient().onReconnect(listener);
      const wanted = { addresses: addresses.split('\n').filter(Boolean), accessToken, plain: plainStyle(look) };
      return showStyle(drawn.map, { ...wanted, onReconnect });
    }, [drawn, addresses, accessToken, look]);

    return (
      <>
        <div {...element}>
          {/* The renderer gives its element a class and styles of its own. */}
          <div ref={place} style={{ width: '100%', height: '100%', background: groundColour(look) }} />
        </div>
        {drawn && <MapContext value={drawn}>{children}</MapContext>}
      </>
    );
  },
);
