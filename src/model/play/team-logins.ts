import { serverWork } from '#platform/shared/server-work.ts';

/** Notes that this login belongs to the team: it made the team, or gave its PIN or code. The group's lock is held. */
export const noteTeamLogin = serverWork<[teamId: string, login: string | undefined]>('noteTeamLogin');
