import { useEffect } from 'react';
import { askingOf } from '#model/play/progress.ts';
import type { startEventStepTimerForTeam as StartLimit } from '#model/play/trigger-entry.ts';
import { clientState } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Failure } from '#platform/shared/failures.ts';
import { usePlay } from '../play/play.ts';
import { isOpen } from './assignment-status.ts';
import { limitStart } from './kept-work.ts';
import { type Assignment, nameOf } from './open-assignments.ts';

const startEventStepTimerForTeam = remote<typeof StartLimit>('startEventStepTimerForTeam');

/** The time limit of an assignment in seconds; 0 without one. */
export const limitOf = ({ userAction }: Assignment): number => Number(userAction.timeoutLimit) || 0;

/** The whole seconds that are left of a limit; nothing in its first one, and nothing when it is over. */
export function secondsLeft(limit: number, start: number | undefined, now: number): number | undefined {
  const elapsed = start ? Math.floor(now / 1000) - start : 0;
  return elapsed > 0 && elapsed <= limit ? limit - elapsed : undefined;
}

/** Milliseconds in which the next assignment may open over one that has just opened: nobody has read that. */
const unread = 300;

/**
 * Starts the time limit of an assignment when the team's main device shows it first, and gives the start. Phone and
 * server may be apart for a while: until the server has it, this phone keeps it.
 */
export function useTimeLimit(assignment: Assignment): number | undefined {
  const { team, userDevice } = usePlay();
  const { eventId, placementId, isReview, userAction } = assignment;
  const kept = limitStart(nameOf(team._id, assignment), userAction.try);
  const isDue =
    userDevice.main &&
    limitOf(assignment) > 0 &&
    !userAction.timeoutStart &&
    userAction.status !== 'sticky' &&
    isOpen(userAction, serverNow());

  // biome-ignore lint/correctness/useExhaustiveDependencies: the name stands for the assignment.
  useEffect(() => {
    const begin = () => {
      const start = clientState.get(kept) ?? Math.floor(serverNow() / 1000);
      clientState.set(kept, start);
      const opened = [team._id, eventId, placementId, start, isReview] as const;
      const told = startEventStepTimerForTeam(...opened, askingOf(userAction)).catch((error: Failure) => {
        // Servers are updated one by one: those of the version before refuse to hear which asking it was.
        if (error.code !== 400) throw error;
        return startEventStepTimerForTeam(...opened);
      });
      told.then(
        () => clientState.set(kept, undefined),
        error => console.warn(error),
      );
    };
    const timer = isDue ? setTimeout(begin, unread) : undefined;
    return () => clearTimeout(timer);
  }, [isDue, kept.name]);

  return userAction.timeoutStart || clientState.get(kept);
}
