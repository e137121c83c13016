import type { Outcome } from '../progress.ts';
import type { Team } from '../teams.ts';
import { withId } from './find-record.ts';
import { passes, type Step } from './turn.ts';

/** Fires a blank trigger for the own team or a chosen one. The chain goes on in any case. */
export function fireBlankForTeam({ turn, action: { targetEventId: eventId = '' } }: Step, team: Team): Outcome {
  if (withId(team.events, eventId)?.eventType !== 'blank') return passes('Trying to fire a non-existing blank trigger');
  turn.fire(team, { eventId });
  return passes(`Fired blank trigger ${eventId} for team ${team._id}`);
}
