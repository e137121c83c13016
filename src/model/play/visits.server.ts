import { circlePolygon, distanceAndAngle, type Position, pointInPolygon, reachOfCircles } from '#core/geometry.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { radiusOf } from '../content/trigger-radius.ts';
import type { TriggerCopy } from '../content/triggers.ts';
import type { Group } from '../places/groups.ts';
import { arrivalTogether, hasCome } from './engine/arrivals.ts';
import { lastTrack } from './placements.server.ts';
import { isOver, type Visit } from './progress.ts';
import type { Team } from './teams.ts';
import { findEntry, type TriggerKey } from './trigger-key.ts';

type Place = TriggerCopy & { latlng: Position };

function placeOf(group: Group, team: Team, { eventId, placementId }: TriggerKey): Place | undefined {
  const trigger = placementId
    ? group.events?.find(placed => placed.placementId === placementId)
    : team.events.find(({ _id }) => _id === eventId);
  return trigger?.latlng && (trigger as Place);
}

function touch(one: Place, other: Place): boolean {
  const [{ lat, lng }, { lat: otherLat, lng: otherLng }] = [one.latlng, other.latlng];
  const { distance } = distanceAndAngle(lat, lng, otherLat, otherLng);
  return Number(distance) <= (radiusOf(one) + radiusOf(other)) * reachOfCircles;
}

/** Milliseconds after which a team's last position tells nothing more: who comes back on the next day has been away. */
const longestStay = 8 * 60 * 60_000;

/**
 * Tells whether a phone comes to a place at which its team still is, where the phone itself can't tell: it was taken out
 * there, or comes long after others. The team's last position decides, whichever other phone sent it.
 */
export async function withTeam(visit: Visit, group: Group, team: Team, key: TriggerKey): Promise<Visit> {
  const entry = findEntry(team.eventSteps, key);
  const last = entry?.visit;
  const here = placeOf(group, team, key);
  if (!last || !here) return visit;
  const comesLater =
    !visit.stays && !hasCome(last, visit.phone) && isOver(entry) && serverNow() - last.at >= arrivalTogether;
  const reportsAs = visit.wakes ?? (comesLater ? visit.reportsAs : undefined);
  if (!reportsAs) return visit;

  const since = (team.eventSteps ?? []).filter(other => (other.visit?.at ?? 0) > last.at);
  const places = since.flatMap(other => placeOf(group, team, other) ?? []);
  if (visit.wakes && places.some(place => !touch(here, place))) return { ...visit, stays: false };

  const track = await lastTrack(team._id);
  const known = track?.phone === reportsAs ? track.before : track;
  if (serverNow() - Math.max(last.at, Number(known?.createdAt ?? 0)) > longestStay) return { ...visit, stays: false };
  // An arrival is a position, too: the team may have sent none since.
  if (!known || Number(known.createdAt) <= last.at) return { ...visit, stays: true };
  const { latitude, longitude, accuracy = 0 } = known.coords;
  const area = circlePolygon(here.latlng, radiusOf(here) + accuracy / reachOfCircles);
  return { ...visit, stays: pointInPolygon([latitude, longitude], area.LatLng) };
}
