import { publicSettings } from '#platform/shared/settings.ts';

/** Where the operator lets visitors start a game: the ids of the Locations, whether or not their customers offer it. */
export function lobbyLocationIds(): string[] {
  const { locationId, locations = [] } = publicSettings().lobbyData ?? {};
  return [...locations.map(({ id }) => id), ...(locationId ? [locationId] : [])];
}
