import './markers.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useReducer } from 'react';
import { globals } from '#core/globals.ts';
import { Icons } from '#model/office/icons.ts';
import { atTime } from '#ui/at-time.ts';
import { EachIfDrawable } from '#ui/if-drawable.tsx';
import { MapMarker } from '#ui/map/map-marker.tsx';
import { sizeOfMarker } from '#ui/map/marker-size.ts';
import { anyText } from '#ui/own-text.ts';
import { MarkerTimer } from '../timers/trigger-countdown.tsx';
import { useTheme } from '../ui/theme.ts';
import { isChanging, keyOf, looksInactive, type MapTriggerRecord, nextChange } from './map-triggers.ts';
import { TriggerPopup } from './trigger-popup.tsx';

interface TriggerMarkerProps {
  trigger: MapTriggerRecord;
  isInactive: boolean;
  /** The trigger is about to become active, or inactive. */
  isChanging: boolean;
}

const TriggerMarker = observer(({ trigger, isInactive, isChanging }: TriggerMarkerProps) => {
  const theme = useTheme();
  const { active, activeTimeout, eventName, eventAnnotationVisible } = trigger;
  const icon = Icons.live.findOne(trigger.eventIconId);
  if (!icon?.url) return null;
  const [iconWidth, iconHeight] = icon.size ?? [1, 1];
  const { width, height } = sizeOfMarker(iconHeight / iconWidth, trigger.eventIconSize || globals.IMG_SIZE_MAX);
  return (
    <MapMarker
      at={trigger.latlng}
      label={anyText(eventName)}
      popup={eventAnnotationVisible && (close => <TriggerPopup trigger={trigger} close={close} />)}
    >
      <div
        className={`marker ${isInactive ? 'iconInactive' : ''} ${isChanging ? 'hasTimer' : ''}`}
        style={{ width, height, backgroundImage: `url(${JSON.stringify(icon.url)})` }}
      />
      {isChanging && activeTimeout && (
        <div className="markerRing" style={{ width: width * 2, height: height * 2 }}>
          <MarkerTimer
            endTimeUTC={activeTimeout.timestamp}
            duration={activeTimeout.duration}
            reverse={active === false}
            theme={theme}
          />
        </div>
      )}
    </MapMarker>
  );
});

/** The markers of the visible triggers, which change their looks when the time for it comes. */
export const TriggerMarkers = observer(({ triggers }: { triggers: readonly MapTriggerRecord[] }) => {
  const [draws, drawAgain] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: one change after the other.
  useEffect(() => {
    const time = nextChange(triggers);
    return time === undefined ? undefined : atTime(time, drawAgain);
  }, [triggers, draws]);

  const visible = triggers.filter(trigger => trigger.eventIconId && trigger.visible !== false);
  return (
    <EachIfDrawable>
      {visible.map(trigger => (
        <TriggerMarker
          key={keyOf(trigger)}
          trigger={trigger}
          isInactive={looksInactive(trigger)}
          isChanging={isChanging(trigger)}
        />
      ))}
    </EachIfDrawable>
  );
});
