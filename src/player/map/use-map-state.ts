import { type Ref, useEffect, useImperativeHandle, useState } from 'react';
import { usePlay } from '../play/play.ts';
import { mapSettingsOf } from './map-settings.ts';
import { MapState } from './map-state.ts';

/** The state of the map on this screen, in which others may open a compass. */
export function useMapState(ref: Ref<Pick<MapState, 'openEventCompass'>> | undefined, testMode: boolean): MapState {
  const play = usePlay();
  const [state] = useState(() => new MapState(play.theme, () => mapSettingsOf(play)));
  useImperativeHandle(ref, () => state, [state]);
  useEffect(() => {
    if (!testMode && state.testDragging) state.endTestDragging();
  }, [testMode, state]);
  return state;
}
