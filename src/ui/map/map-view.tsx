import './map-view.css';
import type { CameraOptions } from 'maplibre-gl';
import { observer } from 'mobx-react-lite';
import {
  type CSSProperties,
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react';
import type { Position } from '#core/geometry.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { pageClient } from '#platform/client/page.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { EachIfDrawable } from '../if-drawable.tsx';
import { loadRenderer } from './load-renderer.ts';
import { showStyle } from './map-style.ts';
import { stylesToAsk, webAddress } from './mapbox-addresses.ts';
import { groundColour, plainStyle, provideSquares } from './plain-style.ts';

type Renderer = typeof import('./renderer.ts');

/** A map that is ready to be drawn on, and its renderer. */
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
  /** The place at which the map begins. */
  center: Position;
  zoom: number;
  /** Addresses of map styles, the best first; without any that can be loaded the ground is plain. */
  styles: readonly (string | undefined)[];
  accessToken?: string;
  /** The shapes and markers on this map are light. */
  isDark?: boolean;
  /** This device has no graphics for maps. */
  onUndrawable?(): void;
  /** The content of the map, which shows as soon as that can be drawn on. */
  children?: ReactNode;
}

/** Calls once, as soon as somebody can see the page. */
function whenInSight(seen: () => void): void {
  if (document.visibilityState === 'visible') return seen();
  document.addEventListener('visibilitychange', () => whenInSight(seen), { once: true });
}

/** A map. Its renderer is loaded when the first one is shown. */
export const MapView = observer(
  ({ center, zoom, styles, accessToken, isDark = false, onUndrawable, children, ...element }: MapViewProps) => {
    const place = useRef<HTMLDivElement>(null);
    const view = useRef<CameraOptions>({ center, zoom });
    const [drawn, setDrawn] = useState<DrawnMap>();
    const hasDrawn = useRef(false);
    const [isUndrawable, setUndrawable] = useState(false);
    // Each attempt begins with a new map.
    const [attempt, setAttempt] = useState(0);
    const failed = useEffectEvent(() => {
      setUndrawable(true);
      onUndrawable?.();
    });
    const look = isDark ? 'dark' : 'light';

    // biome-ignore lint/correctness/useExhaustiveDependencies: its colours when it begins are soon replaced.
    useEffect(() => {
      const container = place.current;
      let isGone = false;
      let map: DrawnMap['map'] | undefined;
      const beginAgain = () => void setTimeout(() => whenInSight(() => isGone || setAttempt(attempt + 1)), 1000);
      const start = (renderer: Renderer) => {
        if (isGone || !container) return;
        container.replaceChildren();
        try {
          map = new renderer.MapLibreMap({
            container,
            ...view.current,
            style: plainStyle(look),
            attributionControl: { compact: false },
          });
        } catch (error) {
          console.warn('The map can’t be drawn.', error);
          // A map that could be drawn before can be drawn again, when the browser has recovered.
          return hasDrawn.current ? beginAgain() : failed();
        }
        const made = map;
        provideSquares(made);
        made.once('load', () => {
          hasDrawn.current = true;
          setDrawn({ map: made, renderer });
        });
      };
      // Browsers take the graphics away from pages that rest, and don't always give them back to the same map.
      const lose = (event: Event) => {
        event.stopPropagation();
        if (map) view.current = { center: map.getCenter(), zoom: map.getZoom(), bearing: map.getBearing() };
        setDrawn(undefined);
        beginAgain();
      };
      container?.addEventListener('webglcontextlost', lose, { capture: true });
      void loadRenderer().then(start);
      return () => {
        isGone = true;
        container?.removeEventListener('webglcontextlost', lose, { capture: true });
        map?.remove();
      };
    }, [attempt]);

    const name = i18n.__('map_title');
    const sources = i18n.__('map_sources');
    useEffect(() => {
      if (!drawn) return;
      drawn.map.getCanvas().ariaLabel = name;
      const toggle = drawn.map.getContainer().querySelector<HTMLElement>('.maplibregl-ctrl-attrib-button');
      if (toggle) toggle.ariaLabel = toggle.title = sources;
    }, [drawn, name, sources]);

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
          {isUndrawable && (
            <p className="undrawableMap" role="status">
              {i18n.__('map_undrawable')}
            </p>
          )}
        </div>
        {drawn && (
          <MapContext value={drawn}>
            <EachIfDrawable>{children}</EachIfDrawable>
          </MapContext>
        )}
      </>
    );
  },
);
