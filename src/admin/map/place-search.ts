import { z } from 'zod';
import type { Position } from '#core/geometry.ts';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { translatePrioritized } from '#core/languages.ts';
import { getCastedValue } from '#core/values.ts';
import { Games } from '#model/places/locations.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import type { TargetPosition } from './current-pos.ts';

/** A found place: its name and its position. */
export interface Place {
  id: string;
  name: string;
  target: TargetPosition;
}

/** The result of a search. Coordinates are a place too, of which there is one. */
export type Found = { coordinates: Place } | { places: readonly Place[] } | { failure: string };

const fewestCharacters = 4;
const mostPlaces = 3;

/** The position that a text such as "52.37, 4.89" names: the first two parts count. */
function coordinatesIn(text: string): Position | undefined {
  const [lat, lng] = text.split(',').map(part => (part.trim() ? getCastedValue(part, 'number') : Number.NaN));
  return lat === undefined || lng === undefined || Number.isNaN(lat + lng) ? undefined : { lat, lng };
}

/** A result that needs no search: none for a text that is too short, and a place for coordinates. */
function foundAtOnce(text: string): Found | undefined {
  const position = coordinatesIn(text);
  if (!position) return undefined;
  const isOnEarth = Math.abs(position.lat) < 90 && Math.abs(position.lng) < 180;
  if (!isOnEarth) return { failure: i18n.__('admin_geocoding_coordinate_notfound') };
  return { coordinates: { id: 'coord', name: text, target: { ...position, zoom: globals.DEFAULT_ZOOM_FIND } } };
}

const answer = z.object({
  features: z.array(
    z.object({
      id: z.string(),
      place_name: z.string(),
      center: z.tuple([z.number(), z.number()]),
      bbox: z.tuple([z.number(), z.number(), z.number(), z.number()]).optional(),
    }),
  ),
});

async function askMapbox(text: string, accessToken: string): Promise<Place[]> {
  const address = new URL(`https://api.mapbox.com/geocoding/v5/mapbox.places/${encodeURIComponent(text)}.json`);
  address.searchParams.set('limit', String(mostPlaces));
  address.searchParams.set('access_token', accessToken);
  const response = await fetch(address);
  if (!response.ok) throw new Error(`The place search answered with ${response.status}.`);
  return answer.parse(await response.json()).features.map(({ id, place_name: name, center: [lng, lat], bbox }) => ({
    id,
    name,
    target: { lat, lng, ...(bbox && { bbox }) },
  }));
}

/** The customer's own Locations of that name, for when there is no account at the map service. */
function knownPlaces(text: string): Place[] {
  const places = Games.live.find().flatMap(({ _id, gameName, gameCenterLatLng: target }) => {
    const isMeant = Object.values(gameName).some(name => name.toLowerCase().includes(text.toLowerCase()));
    return isMeant && target ? { id: _id, name: translatePrioritized(gameName), target } : [];
  });
  return places.slice(0, mostPlaces);
}

/** Looks up a typed text; nothing for one that is too short to mean a place. */
export async function findPlaces(text: string): Promise<Found | undefined> {
  const found = foundAtOnce(text);
  if (found || text.trim().length < fewestCharacters) return found;
  const { MAPBOX_API_KEY } = publicSettings();
  try {
    const places = MAPBOX_API_KEY ? await askMapbox(text.trim(), MAPBOX_API_KEY) : knownPlaces(text.trim());
    if (places.length) return { places };
    return { failure: i18n.__(MAPBOX_API_KEY ? 'admin_geocoding_error_notfound' : 'admin_geocoding_error_unset') };
  } catch (error) {
    console.warn(error);
    return { failure: i18n.__('admin_geocoding_error_service') };
  }
}
