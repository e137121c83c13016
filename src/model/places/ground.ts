import { distanceAndAngle, type Position } from '#core/geometry.ts';
import type { TriggerCopy } from '../content/triggers.ts';

/** Metres from a place within which people count as there: trips by bicycle or car are long. */
const near = 20_000;

const metresBetween = (one: Position, other: Position): number =>
  Number(distanceAndAngle(one.lat, one.lng, other.lat, other.lng).distance);

export const isNearAny = (position: Position, places: readonly Position[]): boolean =>
  places.some(place => metresBetween(position, place) <= near);

/** The places that authors have chosen. */
export const fixedPlacesOf = (triggers: readonly TriggerCopy[]): Position[] =>
  triggers.flatMap(({ eventType, latlng, genericProperties: { eventPlacement = 'manual' } }) =>
    eventType === 'latlng' && eventPlacement === 'manual' && latlng ? latlng : [],
  );

const isVisible = ({ visible, genericProperties: { eventVisible } }: TriggerCopy): boolean =>
  (visible ?? eventVisible) !== false;

/** Metres at which players see a place beside their marker as the map opens. */
const beside = { least: 50, most: 300 };

/**
 * Where whoever is elsewhere looks at a game: at the Location's middle, or beside the nearest place when none shows well
 * from there. Authors may have looked at another town, or have put a place right into the middle.
 */
function lookoutOf(centre: Position, places: readonly Position[]): Position {
  const nearest = places.reduce((one, other) =>
    metresBetween(centre, other) < metresBetween(centre, one) ? other : one,
  );
  const metres = metresBetween(centre, nearest);
  if (metres >= beside.least && metres <= beside.most) return centre;
  return { lat: nearest.lat - 0.001, lng: nearest.lng };
}

/** The part of the world in which a game is played. */
export interface Ground {
  places: readonly Position[];
  lookout: Position;
}

/** The ground of a game that has one: some are played wherever their teams are. */
export function groundOf(triggers: readonly TriggerCopy[], centre: Position): Ground | undefined {
  const places = fixedPlacesOf(triggers);
  const comesToTeams = triggers.some(({ genericProperties: { eventPlacement } }) => eventPlacement === 'random_login');
  if (!places.length || comesToTeams) return undefined;
  const visible = fixedPlacesOf(triggers.filter(isVisible));
  return { places, lookout: lookoutOf(centre, visible.length ? visible : places) };
}
