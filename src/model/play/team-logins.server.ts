import { afterCommit, transaction } from '#platform/server/partitions-and-locks.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { Call } from '#platform/shared/operation.ts';
import { lockGroup } from '../places/group-lock.ts';
import { isOwnPhone, noteTeamLogin } from './team-logins.ts';
import { type Team, Teams } from './teams.ts';

type Phone = Call['server'];

/**
 * The phones of each team, as all phones of a group share its account: by their logins, and by their browsers, which stay
 * the same when a player scans the group's code again.
 */
const TeamLogins = collection<Document & { teamId: string }>('team logins', { indexes: ['teamId'] });

const idOf = (teamId: string, name: string) => `${teamId}${name}`;

const isNoted = async (teamId: string, name: string | undefined): Promise<boolean> =>
  name !== undefined && (await TeamLogins.findOne(idOf(teamId, name))) !== undefined;

export const hasJoined = async (teamId: string, phone: Phone): Promise<boolean> =>
  (await isNoted(teamId, phone?.browser)) || isNoted(teamId, phone?.login);

/** Whether no phone has come into the team yet: a game leader made it. */
export async function isUntouched({ _id: teamId, created, lastUpdated }: Team): Promise<boolean> {
  // Earlier versions noted no logins. What the players did themselves shows that they have begun.
  return created === lastUpdated && !(await TeamLogins.findOne({ teamId }));
}

noteTeamLogin.serve(async (teamId, phone) => {
  for (const name of [phone?.browser, phone?.login])
    if (name !== undefined && !(await isNoted(teamId, name)))
      await TeamLogins.insert({ _id: idOf(teamId, name), teamId });
});

isOwnPhone.serve(async ({ _id, groupId, knowsPhones }, phone) => {
  if (!knowsPhones || (await isNoted(_id, phone?.browser))) return true;
  if (!(await isNoted(_id, phone?.login))) return false;
  // It joined by a page or a server of the release before, which told no browser. Its next login will have that alone.
  const noteBrowser = async () => {
    await lockGroup(groupId);
    await noteTeamLogin(_id, phone);
  };
  if (phone?.browser) afterCommit(() => transaction(noteBrowser));
  return true;
});

Teams.afterRemove(({ _id }) => TeamLogins.remove({ teamId: _id }));
