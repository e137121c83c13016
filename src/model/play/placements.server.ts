import { randomLatLng, reachOfCircles } from '#core/geometry.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Draft } from '#platform/shared/documents.ts';
import { Failure } from '#platform/shared/failures.ts';
import { holdTeam, refuseUnless, requireGroup, requireRole } from '../access.ts';
import type { LatLng, TriggerCopy } from '../content/triggers.ts';
import { lockGroup } from '../places/group-lock.ts';
import { Groups } from '../places/groups.ts';
import { changeOwnGame } from './following.server.ts';
import { happen } from './happenings.server.ts';
import { moveLocation, placeRandomEvents, placeUserLatLngEvent } from './map-operations.ts';
import { taken } from './own-fields.ts';
import { asPlay, hasPlayed, type Team } from './teams.ts';
import { type Coordinates, type Track, Tracks } from './tracks.ts';

/** Where triggers shall be, by their ids. */
type Places = ReadonlyMap<string, LatLng>;

/** Moves triggers of a list, and gives whether one of them was in it. */
function move(triggers: TriggerCopy[], places: Places): boolean {
  const moved = triggers.filter(({ _id }) => places.has(_id));
  for (const trigger of moved) trigger.latlng = places.get(trigger._id);
  return moved.length > 0;
}

/** A random place within these distances, which authors set in real metres. Either of the two may be the smaller one. */
function randomPlace(around: LatLng, from: number, to: number): LatLng {
  const least = Math.min(from, to);
  const radius = (least + Math.random() * (to - least)) / reachOfCircles;
  return randomLatLng(around, radius, radius);
}

/** A spot for each trigger that the game puts at a random place. */
const randomPlaces = (triggers: readonly TriggerCopy[], { latitude: lat, longitude: lng }: Coordinates): Places =>
  new Map(
    triggers
      .filter(({ genericProperties }) => genericProperties.eventPlacement === 'random_login')
      .map(({ _id, genericProperties: { eventPlacementDistanceMin: from = 0, eventPlacementDistance: to = from } }) => [
        _id,
        randomPlace({ lat, lng }, from, to),
      ]),
  );

const placed = { randomLoginEventsPlaced: true };

/** Moves triggers of the group, whose teams follow, and gives whether its game has one of them. */
async function moveForAll(groupId: string, places: Places, news: Partial<typeof placed> = {}): Promise<boolean> {
  return (await Groups.update(groupId, group => move(Object.assign(group, news).game.events, places))) ?? false;
}

/** Places a team's triggers at random around a point, `again` where that was done before. */
const placeAround =
  (around: Coordinates, again = false) =>
  (team: Draft<Team>) => {
    if (!team.randomLoginEventsPlaced || again)
      move(Object.assign(team, placed).events, randomPlaces(team.events, around));
  };

/** Notes that a team is there, and places its random triggers around it. The caller holds the group's lock. */
export async function beginAt(team: Team, position: Coordinates): Promise<void> {
  const now = serverNow();
  const place = placeAround(position);
  const begin = (draft: Draft<Team>) => {
    place(draft);
    if (!hasPlayed(draft)) draft.firstSeen = now;
    draft.lastUpdated = now;
  };
  await changeOwnGame(team, begin);
}

/** Where any phone of the team was last. */
export async function lastTrack(teamId: string): Promise<Track | undefined> {
  const [track] = await Tracks.find({ team: teamId }, { sort: { createdAt: -1 }, limit: 1 });
  return track;
}

const unauthorized = [403, 'placeRandomEvents - Unauthorized'] as const;

placeRandomEvents.serve(async (call, targetId, position, replace, mode) => {
  if (mode === 'team') {
    const team = await holdTeam(call, targetId, ['gameleader'], ...unauthorized);
    if (!team || (team.randomLoginEventsPlaced && !replace)) return;
    const around = position?.coords ?? (await lastTrack(targetId))?.coords;
    if (!around) throw new Failure(404, 'Nobody knows yet where the team is');
    return void (await changeOwnGame(team, placeAround(around, replace)));
  }
  await requireGroup(call, targetId, ['gameleader'], ...unauthorized);
  refuseUnless(!!position, 422, 'A position is needed to place triggers around it');
  await lockGroup(targetId);
  const group = await Groups.findOne(targetId);
  if (!group || (group.randomLoginEventsPlaced && !replace)) return;
  await moveForAll(targetId, randomPlaces(group.game.events, position.coords), placed);
});

moveLocation.serve(async (call, groupId, teamId, triggerId, place) => {
  const refusal = [403, 'moveLocation - Unauthorized'] as const;
  if (!groupId) {
    await requireRole(call, ['gameleader'], ...refusal);
    return 0;
  }
  await requireGroup(call, groupId, ['gameleader'], ...refusal);
  await lockGroup(groupId);
  const places = new Map([[triggerId, place]]);
  if (teamId) {
    return (await changeOwnGame({ _id: teamId, groupId }, ({ events }) => move(events, places))) ? 1 : 0;
  }
  return (await moveForAll(groupId, places)) ? 1 : 0;
});

placeUserLatLngEvent.serve(async (call, teamId, triggerId, placementId, latlng) => {
  const team = await holdTeam(call, teamId, ['group'], 403, 'placeUserLatLngEvent - Unauthorized');
  if (!team || !placementId) return;
  const { groupId } = team;
  const isThis = (one: TriggerCopy) => one._id === triggerId && one.placementId === placementId;
  const place = (draft: Draft<Team>) => {
    // The second tap of a button comes when the trigger is on the map already.
    if (!draft.placeableEvents?.some(isThis)) return undefined;
    draft.placeableEvents = draft.placeableEvents.filter(one => !isThis(one));
    const own = draft.events.find(({ _id }) => _id === triggerId);
    if (!own) return undefined;
    const placedHere = { ...own, latlng, placementId };
    draft.placements = [...(draft.placements ?? []), placementId];
    draft.placedEvents = [...(draft.placedEvents ?? []), placedHere];
    return placedHere;
  };
  const trigger = await changeOwnGame(team, place, asPlay);
  if (!trigger) return;
  await Groups.update(groupId, group => {
    const ofAll = group.game.events.find(({ _id }) => _id === triggerId)?.genericProperties ?? {};
    // The compass to it that this team alone has been given shows no other team the way.
    const genericProperties = taken(ofAll, trigger.genericProperties, ['compassActive', 'compassTitle']);
    group.events = [...(group.events ?? []), { ...trigger, genericProperties }];
  });
  const { blankEventUponPlacement: eventId } = trigger.genericProperties;
  if (eventId) await happen(groupId, teamId, { what: 'trigger fires', eventId, placementId }, asPlay);
});
