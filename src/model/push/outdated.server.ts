import { oneByOne } from '#platform/server/one-by-one.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { GameTypeEventActions } from '../content/actions.ts';
import { Games, type Location } from '../places/locations.ts';
import { groupsToPlay } from '../play/groups-to-play.server.ts';
import { allLacks, hasAny, type Lacks } from './lacks.ts';
import type { PushedGame } from './parts.ts';
import { holderOf, sourceFor, sourceOf, unarchived } from './push.server.ts';
import { lacksOf, outdated, standingOf } from './push.ts';
import { checkPushUpdatesAvailable, type OutdatedLocation, type PushUpdates } from './push-operations.ts';

// Locations are large, and there may be hundreds.
const few = { limit: 10 };

/** The Locations of a game type: of one customer, or all that the caller sees. */
export const locationsOf = (gameTypeId: string, customer?: string | null): AsyncGenerator<Location> =>
  oneByOne(Games, { gameTypeId, ...unarchived, ...(customer && { _groupId: { has: customer } }) }, few);

async function singleActionUpdates(actionId: string, customer?: string | null): Promise<PushUpdates['singleAction']> {
  const action = await GameTypeEventActions.findOne(actionId);
  const source = action && (await sourceOf(action.gameTypeId));
  refuseUnless(!!source, 404, `No action found for given ID ${actionId}`);
  const ids: string[] = [];
  let waiting = 0;
  for await (const location of locationsOf(source.gameType._id, customer)) {
    const standing = standingOf(location, source, action);
    if (standing === 'behind') ids.push(location._id);
    if (standing === 'lacks more') waiting += 1;
  }
  return { count: ids.length, ids, waiting };
}

checkPushUpdatesAvailable.serve(async (call, scope, askedId, _isSingle, customer) => {
  await requireRole(call, ['root', 'admin'], 403, 'checkPushUpdatesAvailable - Unauthorized');
  if (scope === 'singleAction') return singleActionUpdates(askedId, customer);
  const source = await sourceOf(askedId);
  refuseUnless(!!source, 404, 'No application found for given ID');
  if (scope === 'all') return outdatedLocations(source, customer);
  const ids = new Set<string>();
  for await (const location of locationsOf(askedId, customer)) {
    for (const one of outdated(location, sourceFor(location, source), scope)) ids.add(one);
  }
  return scope === 'actions' ? [...ids] : ids.size > 0;
});

async function outdatedLocations(source: PushedGame, customer?: string | null): Promise<OutdatedLocation[]> {
  const found: OutdatedLocation[] = [];
  for await (const location of locationsOf(source.gameType._id, customer)) {
    const { _id, gameName } = location;
    const lacks = lacksOf(location, sourceFor(location, source), 'Location');
    const ofGroups: Lacks[] = [];
    const playing: string[] = [];
    for await (const group of groupsToPlay(_id)) {
      const ofGroup = lacksOf(group.game, sourceFor(group, source), holderOf(group));
      if (!hasAny(ofGroup)) continue;
      ofGroups.push(ofGroup);
      if (group.activated) playing.push(group.groupName);
    }
    if (!hasAny(lacks) && !ofGroups.length) continue;
    const groups = ofGroups.length - playing.length;
    found.push({ _id, gameName, lacks, groups, playing, groupsLack: allLacks(ofGroups) });
  }
  return found;
}
