import { distanceAndAngle, type Position } from '#core/geometry.ts';
import type { Texts } from '#model/content/texts.ts';
import type { Team } from '#model/play/teams.ts';
import { writeTriggerKey } from '#model/play/trigger-key.ts';

/** A trigger to which the game shows the way. */
export interface CompassTarget {
  /** The trigger's key: players may have placed it at several spots. */
  _id: string;
  latLng: Position;
  title?: Texts;
}

export const compassTargetsOf = ({ events }: Pick<Team, 'events'>): CompassTarget[] =>
  (events ?? []).flatMap(({ _id: eventId, placementId, eventType, latlng, genericProperties }) =>
    eventType === 'latlng' && latlng && genericProperties?.compassActive
      ? { _id: writeTriggerKey({ eventId, placementId }), latLng: latlng, title: genericProperties.compassTitle }
      : [],
  );

/**
 * Whole metres to a target, and the turn of an arrow that points up to the right by itself; nothing while the phone's own
 * place is unknown. Without a heading the arrow takes the phone to point north.
 */
export function wayTo(
  { latLng }: Pick<CompassTarget, 'latLng'>,
  from: Position | undefined,
  heading = 0,
): { distance: string; turn: number } | undefined {
  if (!from) return undefined;
  const { distance, angle } = distanceAndAngle(latLng.lat, latLng.lng, from.lat, from.lng);
  return { distance, turn: angle - heading + 135 };
}
