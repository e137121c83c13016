import { daySeconds, readGameDay, today } from './game-day.ts';
import { EmailNotification } from './group-operations.ts';
import { type Group, Groups } from './groups.ts';

/**
 * Notes that a group's first team begins, on this day ("DD-MM-YYYY") of the player's own clock. A group for one time
 * ends with the day after it. The caller holds the group's lock.
 */
export async function activateGroup(group: Group, playersDay?: string): Promise<void> {
  const lastDay = (readGameDay(playersDay) ?? today()) + daySeconds;
  const isMoved = group.groupValidity === 'onetime_until' && group.groupGameDate !== lastDay;
  await Groups.update(group._id, draft => {
    draft.activated = true;
    if (isMoved) draft.groupGameDate = lastDay;
    // Guests may come later than they had booked.
    if (draft.bookedDay) draft.bookedDay = Math.max(draft.bookedDay, lastDay - daySeconds);
  });
  if (isMoved) await EmailNotification(group);
}
