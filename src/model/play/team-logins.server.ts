import { eachAlone } from '#platform/server/each-alone.ts';
import { LastUsed } from '#platform/server/last-used.ts';
import { oneByOne } from '#platform/server/one-by-one.ts';
import { serverRunning } from '#platform/server/running.ts';
import type { Server } from '#platform/server/server.ts';
import { keepUp } from '#platform/server/store/upkeep.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { Call } from '#platform/shared/operation.ts';
import { lockGroup } from '../places/group-lock.ts';
import { isOwnPhone, noteTeamLogin } from './team-logins.ts';
import { type Team, Teams } from './teams.ts';

type Phone = Call['server'];

interface TeamLogin extends Document {
  teamId: string;
  /** The phone is known again after its next login. Pages and servers of the release before leave this out. */
  isLasting?: true;
}

/**
 * The phones of each team, as all phones of a group share its account: by their logins, and by their browsers, which stay
 * the same when a player scans the group's code again.
 */
const TeamLogins = collection<TeamLogin>('team logins', { indexes: ['teamId'] });

const idOf = (teamId: string, name: string) => `${teamId}${name}`;

/** Ids that were found lately. They spare each tap a question to the database: a phone is known as long as its team lasts. */
const foundBy = new WeakMap<Server, LastUsed<true>>();

async function isNoted(teamId: string, names: readonly (string | undefined)[] = []): Promise<boolean> {
  const { server } = serverRunning();
  const found = foundBy.get(server) ?? new LastUsed<true>(10_000);
  foundBy.set(server, found);
  for (const name of names) {
    const id = name !== undefined && idOf(teamId, name);
    if (!id || !(found.get(id) || (await TeamLogins.findOne(id)))) continue;
    found.set(id, true);
    return true;
  }
  return false;
}

export const hasJoined = async (teamId: string, phone: Phone): Promise<boolean> =>
  (await isNoted(teamId, phone?.browser)) || isNoted(teamId, [phone?.login]);

/** Whether no phone has come into the team yet: a game leader made it. */
export async function isUntouched({ _id: teamId, created, lastUpdated }: Team): Promise<boolean> {
  // Earlier versions noted no logins. What the players did themselves shows that they have begun.
  return created === lastUpdated && !(await TeamLogins.findOne({ teamId }));
}

noteTeamLogin.serve(async (teamId, phone) => {
  const browser = phone?.browser ?? [];
  for (const name of [...browser, phone?.login])
    if (name !== undefined && !(await isNoted(teamId, [name])))
      await TeamLogins.insert({ _id: idOf(teamId, name), teamId, ...(browser.length > 0 && { isLasting: true }) });
});

/** Notes by what else a phone of the team is known now: each scan brings a login, and browsers may lose their secret. */
export async function noteReturn({ _id, groupId }: Team, phone: Phone): Promise<void> {
  const names = [...(phone?.browser ?? []), phone?.login];
  const noted = await Promise.all(names.map(name => name === undefined || isNoted(_id, [name])));
  if (noted.every(Boolean) || !(await hasJoined(_id, phone))) return;
  await lockGroup(groupId);
  await noteTeamLogin(_id, phone);
}

isOwnPhone.serve(async ({ _id, knowsPhones }, phone) => {
  if (!knowsPhones || (await hasJoined(_id, phone))) return true;
  // This may be a phone of the team that can't be known again after another scan.
  return !!(await TeamLogins.findOne({ teamId: _id, isLasting: null }));
});

/**
 * While an older release ran for a while, phones may have scanned their group's code again, and nobody noted them. Their
 * pages stay open and tell no browser: so the teams from before go on with all players of their group.
 */
keepUp('browsers of phones', () =>
  eachAlone(oneByOne(TeamLogins, { isLasting: true }, { limit: 1000 }), ({ _id }) =>
    TeamLogins.update(_id, login => {
      delete login.isLasting;
    }),
  ),
);

Teams.afterRemove(({ _id }) => TeamLogins.remove({ teamId: _id }));
