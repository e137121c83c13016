import { circlePolygon, pointInPolygon } from '#core/geometry.ts';
import { radiusOf } from '../content/trigger-radius.ts';
import type { Group } from '../places/groups.ts';
import { lastTrack } from './placements.server.ts';
import type { Visit } from './steps.ts';
import type { Team } from './teams.ts';
import { findEntry, type TriggerKey } from './trigger-key.ts';

/**
 * Tells whether a phone that is taken out at a place goes on with the visit under way: so it does unless its team has
 * been elsewhere since, by the team's last position, whichever phone sent it.
 */
export async function withTeam(visit: Visit, group: Group, team: Team, key: TriggerKey): Promise<Visit> {
  const last = findEntry(team.eventSteps, key)?.visit;
  if (!visit.wakes || !last) return visit;
  const track = await lastTrack(team._id);
  const known = track?.phone === visit.wakes ? track.before : track;
  // The phone's arrival is a position, too: it may have sent none since.
  if (!known || Number(known.createdAt) <= last.at) return { ...visit, stays: true };
  const { eventId, placementId } = key;
  const trigger = placementId
    ? group.events?.find(placed => placed.placementId === placementId)
    : team.events.find(({ _id }) => _id === eventId);
  if (!trigger?.latlng) return visit;
  const { latitude, longitude, accuracy = 0 } = known.coords;
  const area = circlePolygon(trigger.latlng, radiusOf(trigger) + accuracy);
  return { ...visit, stays: pointInPolygon([latitude, longitude], area.LatLng) };
}
