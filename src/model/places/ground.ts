import { distanceAndAngle, type Position } from '#core/geometry.ts';
import type { TriggerCopy } from '../content/triggers.ts';

/** Metres from a place within which people count as there: trips by bicycle or car are long. */
const near = 20_000;

export const isNearAny = (position: Position, places: readonly Position[]): boolean =>
  places.some(({ lat, lng }) => Number(distanceAndAngle(position.lat, position.lng, lat, lng).distance) <= near);

/** The places that authors have chosen. */
export const fixedPlacesOf = (triggers: readonly TriggerCopy[]): Position[] =>
  triggers.flatMap(({ eventType, latlng, genericProperties: { eventPlacement = 'manual' } }) =>
    eventType === 'latlng' && eventPlacement === 'manual' && latlng ? latlng : [],
  );

/** The part of the world in which a game is played. */
export interface Ground {
  places: readonly Position[];
  middle: Position;
}

/** The ground of a game that has one: some are played wherever their teams are. */
export function groundOf(triggers: readonly TriggerCopy[], centre: Position): Ground | undefined {
  const places = fixedPlacesOf(triggers);
  const [first] = places;
  const comesToTeams = triggers.some(({ genericProperties: { eventPlacement } }) => eventPlacement === 'random_login');
  if (!first || comesToTeams) return undefined;
  // Authors may have looked elsewhere when they made the Location.
  return { places, middle: isNearAny(centre, places) ? centre : first };
}
