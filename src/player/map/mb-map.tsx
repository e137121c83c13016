import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';
import { readableOn } from '#core/colours.ts';
import { globals } from '#core/globals.ts';
import { mapStyleFor } from '#core/styles/map-styles.ts';
import { themeColour } from '#core/styles/theme-values.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { EachIfDrawable } from '#ui/if-drawable.tsx';
import { GpxRoute } from '#ui/map/gpx-route.tsx';
import { MapView, useMap } from '#ui/map/map-view.tsx';
import { olderMapStyles } from '#ui/map/older-map-styles.ts';
import { useLasting } from '#ui/use-lasting.ts';
import { usePlay } from '../play/play.ts';
import { AccuracyCircle } from './accuracy-circle.tsx';
import { Camera } from './camera.ts';
import type { MapSettings } from './map-settings.ts';
import type { MapState } from './map-state.ts';
import { isSameDrawing, type MapTriggerRecord, mapTriggersOf } from './map-triggers.ts';
import { HeadingMarker, PositionMarker } from './own-markers.tsx';
import { PlaceableMarker } from './placeable-marker.tsx';
import { TeamMarkers } from './team-markers.tsx';
import type { Tracker } from './tracker.ts';
import { TriggerCircles } from './trigger-circles.tsx';
import { TriggerMarkers } from './trigger-markers.tsx';
import { useHeading } from './use-heading.ts';
import { useTracker } from './use-tracker.ts';

interface MbMapProps {
  state: MapState;
  settings: MapSettings;
  /** The player looks at another page. */
  hide: boolean;
  /** The preview of a theme. */
  demo: boolean;
}

interface FollowedTeam {
  triggers: readonly MapTriggerRecord[];
  tracker: Tracker;
}

/** Follows the team's place, also while its map can't be drawn. */
function useTeamPlace({ state, settings, hide }: MbMapProps): FollowedTeam {
  const { team, userDevice, mainTrack } = usePlay();
  const triggers = useLasting(mapTriggersOf(team), isSameDrawing);
  const isOn = settings.playerMode && userDevice.main === true && !hide && !state.testDragging;
  const tracker = useTracker({ team, state, triggers, isOn });
  const place = userDevice.main ? undefined : mainTrack?.coords;
  useEffect(() => {
    if (place?.latitude && place.longitude) state.locate({ lat: place.latitude, lng: place.longitude });
  }, [place, state]);
  return { triggers, tracker };
}

/** The map of the players, which also handles the phone's positions. */
export const MbMap = observer((props: MbMapProps) => {
  const { theme, olderTheme } = usePlay();
  const followed = useTeamPlace(props);
  const { MAPBOX_API_KEY_NEW, MAPBOX_MAP_NEW } = publicSettings();
  const { url, polyColor } = mapStyleFor(theme, publicSettings());
  // A theme that names no known style changes nothing.
  const style = useLasting(url ?? MAPBOX_MAP_NEW, next => !next);
  return (
    <MapView
      id="map-canvas"
      className={`gameMapNew ${props.hide ? 'isHidden' : ''}`}
      center={props.settings.center}
      zoom={globals.DEFAULT_ZOOM_PLAY}
      styles={[style, MAPBOX_MAP_NEW]}
      accessToken={MAPBOX_API_KEY_NEW}
      isDark={readableOn(polyColor) === '#212121'}
      onUndrawable={props.state.goWithoutMap}
      {...(olderTheme && olderMapStyles())}
    >
      <Drawing {...props} {...followed} />
    </MapView>
  );
});

/** Brings the preview's route into view: authors who give routes another colour want to see one. */
function useRouteInView(colour: string | undefined): void {
  const { map } = useMap();
  const last = useRef(colour);
  useEffect(() => {
    if (last.current !== colour) map.jumpTo({ center: [5.90428, 52.218089], zoom: 8.5 });
    last.current = colour;
  }, [map, colour]);
}

/** The shapes on the ground of the map. */
const Drawing = observer(({ state, settings, hide, demo, triggers, tracker }: MbMapProps & FollowedTeam) => {
  const { team, theme } = usePlay();
  const { playerMode, route, teamRoute } = settings;
  const { map } = useMap();
  const { polyColor, polyOpacity, url } = mapStyleFor(theme, publicSettings());
  // A map that nobody sees needn't turn with the phone: that would cost its battery.
  useHeading(playerMode && !hide && !state.testDragging, state.point);
  useRouteInView(demo ? themeColour(theme, 'gpxTrack') : undefined);

  useEffect(() => {
    const camera = new Camera(map, state);
    state.attach(camera);
    return () => {
      camera.stop();
      state.attach(undefined);
    };
  }, [map, state]);

  const placeable = playerMode && team.placeableEvents?.[0];
  const routeColour = themeColour(theme, 'gpxTrack');
  // The team's route goes with the map style under it, until the team gets another route.
  const [underRoute, setUnderRoute] = useState({ teamRoute, url });
  if (underRoute.teamRoute !== teamRoute) setUnderRoute({ teamRoute, url });
  return (
    <EachIfDrawable>
      <TriggerCircles triggers={triggers} colour={polyColor} opacity={polyOpacity} />
      {route && <GpxRoute name="route" address={route} colour={routeColour} />}
      {teamRoute && underRoute.url === url && <GpxRoute name="teamRoute" address={teamRoute} colour={routeColour} />}
      <TriggerMarkers triggers={triggers} />
      <TeamMarkers />
      {playerMode && (
        <>
          <AccuracyCircle state={state} />
          <HeadingMarker state={state} />
          <PositionMarker state={state} settings={settings} teamName={team.teamName} tracker={tracker} />
        </>
      )}
      {placeable && <PlaceableMarker key={placeable._id} trigger={placeable} state={state} />}
    </EachIfDrawable>
  );
});
