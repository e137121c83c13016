import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { Call } from '#platform/shared/operation.ts';
import { isOwnPhone, noteTeamLogin } from './team-logins.ts';
import { type Team, Teams } from './teams.ts';

type Phone = Call['server'];

/**
 * The phones of each team, as all phones of a group share its account: by their logins, and by their browsers, which stay
 * the same when a player scans the group's code again.
 */
const TeamLogins = collection<Document & { teamId: string }>('team logins', { indexes: ['teamId'] });

const idsOf = (teamId: string, phone: Phone) =>
  [phone?.browser, phone?.login].flatMap(name => (name === undefined ? [] : `${teamId}${name}`));

export async function hasJoined(teamId: string, phone: Phone): Promise<boolean> {
  for (const id of idsOf(teamId, phone)) if (await TeamLogins.findOne(id)) return true;
  return false;
}

/** Whether no phone has come into the team yet: a game leader made it. */
export async function isUntouched({ _id: teamId, created, lastUpdated }: Team): Promise<boolean> {
  // Earlier versions noted no logins. What the players did themselves shows that they have begun.
  return created === lastUpdated && !(await TeamLogins.findOne({ teamId }));
}

noteTeamLogin.serve(async (teamId, phone) => {
  for (const _id of idsOf(teamId, phone))
    if (!(await TeamLogins.findOne(_id))) await TeamLogins.insert({ _id, teamId });
});

isOwnPhone.serve(async (team, phone) => !team.knowsPhones || hasJoined(team._id, phone));

Teams.afterRemove(({ _id }) => TeamLogins.remove({ teamId: _id }));
