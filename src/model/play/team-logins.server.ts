import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import { noteTeamLogin } from './team-logins.ts';
import { type Team, Teams } from './teams.ts';

/** Logins by which players act for a team: all phones of a group share its account. */
const TeamLogins = collection<Document & { teamId: string }>('team logins', { indexes: ['teamId'] });

const idOf = (teamId: string, login: string) => `${teamId}${login}`;

export const isTeamLogin = async (teamId: string, login: string | undefined): Promise<boolean> =>
  login !== undefined && (await TeamLogins.findOne(idOf(teamId, login))) !== undefined;

/** Whether no phone has come into the team yet: a game leader made it. */
export async function isUntouched({ _id: teamId, created, lastUpdated }: Team): Promise<boolean> {
  // Earlier versions noted no logins. What the players did themselves shows that they have begun.
  return created === lastUpdated && !(await TeamLogins.findOne({ teamId }));
}

noteTeamLogin.serve(async (teamId, login) => {
  if (login === undefined || (await isTeamLogin(teamId, login))) return;
  await TeamLogins.insert({ _id: idOf(teamId, login), teamId });
});

Teams.afterRemove(({ _id }) => TeamLogins.remove({ teamId: _id }));
