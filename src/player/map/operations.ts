import { globals } from '#core/globals.ts';
import type * as OnMap from '#model/play/map-operations.ts';
import type { Visit } from '#model/play/progress.ts';
import { type Team, Teams } from '#model/play/teams.ts';
import type * as TriggerEntry from '#model/play/trigger-entry.ts';
import { clientState } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { randomId } from '#platform/shared/ids.ts';
import { currentPage, goTo } from '#ui/navigation.ts';
import { tellWhyClosed } from '../assignments/answering.ts';
import { findStep } from '../assignments/open-assignments.ts';
import { visitorName } from '../client-state.ts';
import { tell } from '../uploads/notices.ts';

/** A position is never sent late: by then the team is somewhere else. */
export const trackUser = remote<typeof OnMap.trackUser>('trackUser', { sendOnce: true });

export const removeMapOverlay = remote<typeof OnMap.removeMapOverlay>('removeMapOverlay');
export const placeUserLatLngEvent = remote<typeof OnMap.placeUserLatLngEvent>('placeUserLatLngEvent');

const handleEventTriggered = remote<typeof TriggerEntry.handleEventTriggered>('handleEventTriggered');

function thisPhone(): string {
  const name = clientState.get(visitorName) ?? randomId();
  clientState.set(visitorName, name);
  return name;
}

/** Opens what waits for the team at a trigger, unless its players have gone to another page meanwhile. */
function openAssignment(_id: string, _eventId: string, path: string): void {
  if (currentPage().path === path) goTo('play.assignments_new.item_new', { _id, _eventId }, { skipAnimation: true });
}

type PlayingTeam = Pick<Team, '_id' | 'groupId'>;

/**
 * Fires a trigger at whose place this phone is. What follows reaches the team's players by alerts. A question that waits
 * already, closed before it was answered, opens again when they come back.
 */
export async function visit({ _id, groupId }: PlayingTeam, eventId: string, how: Omit<Visit, 'phone'>): Promise<void> {
  const { path } = currentPage();
  const cameAt = serverNow();
  try {
    const visited = await handleEventTriggered(groupId, _id, {
      eventId,
      visit: { phone: thisPhone(), cameAt, ...how },
    });
    const { code, openDirect } = visited?.result ?? {};
    if (code === globals.ALREADY_IN_INBOX && openDirect) openAssignment(groupId, eventId, path);
  } catch (error) {
    console.warn(error);
  }
}

/**
 * Fires a trigger at a player's wish: one in the list of triggers only while it is open. A question that waits already,
 * closed before it was answered, opens again.
 */
export async function start({ _id, groupId }: PlayingTeam, triggerKey: string, isInList = false): Promise<void> {
  const { path } = currentPage();
  const team = Teams.live.findOne(_id);
  const before = team && findStep(team, triggerKey, false);
  try {
    const started = await handleEventTriggered(groupId, _id, { eventId: triggerKey, isInList });
    const { code, message } = started?.result ?? {};
    tellWhyClosed(_id, triggerKey, started?.result ?? {});
    // A player who scans a code a second time would think that the phone can't read it.
    if (before && !before.actionId && code === globals.NO_MORE_ACTIONS && !message) {
      tell('player_assignments_done_caption', 'info');
    }
    if (code === globals.ALREADY_IN_INBOX) openAssignment(groupId, triggerKey, path);
  } catch (error) {
    console.warn(error);
  }
}
