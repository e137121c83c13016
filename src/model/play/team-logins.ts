import type { Call } from '#platform/shared/operation.ts';
import { serverWork } from '#platform/shared/server-work.ts';
import type { Team } from './teams.ts';

/** Notes that this phone belongs to the team: it made the team, or gave its PIN or code. The group's lock is held. */
export const noteTeamLogin = serverWork<[teamId: string, phone: Call['server']], void>('noteTeamLogin');

/** Whether the phone has joined the team, as far as the team can tell. */
export const isOwnPhone = serverWork<[team: Team, phone: Call['server']], boolean>('isOwnPhone');
