import { type Ref, useEffect, useImperativeHandle, useState } from 'react';
import { usePlay } from '../play/play.ts';
import { MapState } from './map-state.ts';

/** The state of the map on this screen, in which others may open a compass. */
export function useMapState(ref: Ref<Pick<MapState, 'openEventCompass'>> | undefined, testMode: boolean): MapState {
  const { theme } = usePlay();
  const [state] = useState(() => new MapState(theme));
  useImperativeHandle(ref, () => state, [state]);
  useEffect(() => {
    if (!testMode && state.testDragging) state.endTestDragging();
  }, [testMode, state]);
  return state;
}
