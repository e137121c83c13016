import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';
import { radiusOf } from '#model/content/trigger-radius.ts';
import { MapCircles } from '#ui/map/map-circles.tsx';
import { keyOf, type MapTriggerRecord } from './map-triggers.ts';

interface TriggerCirclesProps {
  triggers: readonly MapTriggerRecord[];
  colour: string;
  opacity: number;
}

/** The areas of the visible triggers. */
export const TriggerCircles = observer(({ triggers, ...look }: TriggerCirclesProps) => {
  const circles = useMemo(() => {
    const visible = triggers.filter(trigger => trigger.eventIconId && trigger.visible !== false);
    return visible.map(trigger => ({ id: keyOf(trigger), latlng: trigger.latlng, radius: radiusOf(trigger) }));
  }, [triggers]);
  return <MapCircles circles={circles} {...look} />;
});
