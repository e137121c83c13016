import type { Position } from '#core/geometry.ts';
import { globals } from '#core/globals.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import { fixedPlacesOf, groundOf, isNearAny } from '#model/places/ground.ts';
import type { Location } from '#model/places/locations.ts';
import type { Team } from '#model/play/teams.ts';
import type { Track } from '#model/play/tracks.ts';
import type { MapEvent } from './trigger-details.tsx';

/** A trigger with a place of its own. */
export interface PlacedEvent extends MapEvent {
  eventIconId: string;
  eventIconSize?: number;
  latlng: Position;
  eventRadius?: number | null;
}

/** The triggers that the map can draw, in their order. */
export const mapEventsOf = (triggers: readonly TriggerCopy[] = []): PlacedEvent[] =>
  triggers.flatMap(({ _id, eventType, latlng, eventName, eventDescription, eventRadius, genericProperties }) => {
    const { eventIconId } = genericProperties;
    if (eventType !== 'latlng' || !latlng || !eventIconId) return [];
    return { ...genericProperties, eventIconId, _id, latlng, eventName, eventDescription, eventRadius };
  });

/** The state of a trigger for a team: one that is neither active nor visible doesn't show. */
export function standingOf({ eventActive, eventVisible }: Pick<MapEvent, 'eventActive' | 'eventVisible'>) {
  return {
    isShown: !(eventActive === false && eventVisible === false),
    isActive: !!eventActive,
    isVisible: !!eventVisible,
  };
}

export interface TrackedTeam {
  team: Team;
  at: Position;
}

/** The teams whose position is known, with their last one. */
export function trackedTeams(teams: readonly Team[], tracks: readonly Track[]): TrackedTeam[] {
  const last = new Map<string, Track>();
  for (const track of tracks) {
    const known = last.get(track.team);
    if (!known || known.createdAt < track.createdAt) last.set(track.team, track);
  }
  return teams.flatMap(team => {
    const { latitude: lat, longitude: lng } = last.get(team._id)?.coords ?? {};
    return lat === undefined || lng === undefined ? [] : { team, at: { lat, lng } };
  });
}

/** Whether somebody is where the game is played: near a fixed place, or where it has none, near most of the teams. */
export function isAtGame(position: Position, triggers: readonly TriggerCopy[], teams: readonly TrackedTeam[]): boolean {
  const fixed = fixedPlacesOf(triggers);
  if (fixed.length) return isNearAny(position, fixed);
  return !teams.length || teams.filter(({ at }) => isNearAny(position, [at])).length > teams.length / 2;
}

/** Degrees from its middle that the map shows as it opens, for each pixel of the page. */
const inSight = { lat: 0.0000045, lng: 0.000009 };

/** The place at which the map begins: the Location's middle, or beside its nearest place where it would show none. */
export function startOf(
  { gameCenterLatLng, events }: Pick<Location, 'gameCenterLatLng' | 'events'>,
  { innerWidth, innerHeight }: Pick<Window, 'innerWidth' | 'innerHeight'>,
): Position {
  const centre = gameCenterLatLng ??
    events.find(({ latlng }) => latlng)?.latlng ?? { lat: globals.DEFAULT_POS_LAT, lng: globals.DEFAULT_POS_LNG };
  const ground = groundOf(events, centre);
  const isInSight = ({ lat, lng }: Position) =>
    Math.abs(lat - centre.lat) < inSight.lat * innerHeight && Math.abs(lng - centre.lng) < inSight.lng * innerWidth;
  return ground && !ground.places.some(isInSight) ? ground.lookout : centre;
}
