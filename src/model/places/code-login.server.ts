import { wrongGuesses } from '#allowances.ts';
import { knowsNetwork, noteNetwork } from '#platform/server/accounts/known-networks.ts';
import { userNamed } from '#platform/server/accounts/names.ts';
import { createAccount, createLoginToken } from '#platform/server/accounts/records.ts';
import { limitGuesses } from '#platform/server/guesses.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import type { Call } from '#platform/shared/operation.ts';
import { hasRole, type User, Users } from '#platform/shared/users.ts';
import { refuseUnless } from '../access.ts';
import { Teams } from '../play/teams.ts';
import { AccessCodes } from './access-codes.ts';
import { createEasyAccessToken, createGroupToken, wayBack } from './code-login.ts';
import { lockGroup } from './group-lock.ts';
import { type Group, Groups } from './groups.ts';

/** Checks a typed code outside partitions: who types it may still be signed in at another customer. */
function tryCode<T>({ server }: Call, check: () => Promise<T>): Promise<T> {
  const guess = { from: server?.address ?? '', allowance: wrongGuesses.codes, waiting: server };
  return limitGuesses('access code', guess, () => outsidePartitions(check));
}

async function loginOf(group: Group | undefined): Promise<User | undefined> {
  if (!group || group.archived) return undefined;
  return (await Users.find({ groupId: group._id })).find(user => hasRole(user, 'group'));
}

/** The game leaders' account of a group, which the first of them makes. */
async function hostOf({ _id: groupId, groupName }: Group, { group }: User): Promise<string> {
  await lockGroup(groupId);
  const host = (await Users.find({ groupId })).find(user => !hasRole(user, 'group'));
  if (host) return host._id;
  const username = `Host-${groupName}`;
  return createAccount({
    // Another group's players may have this user name: it is the name of their group.
    username: (await userNamed(username)) ? `${username}-${groupId}` : username,
    groupId,
    group,
    roles: [{ role: 'gameleader', scope: groupId }],
  });
}

createEasyAccessToken.serve((call, typed) =>
  outsidePartitions(async () => {
    const address = call.server?.address ?? '';
    const accessCode = typed.trim().toUpperCase();
    const find = async () => {
      const opened = await AccessCodes.findOne({ accessCode });
      const group = opened && (await Groups.findOne(opened.groupId));
      return { opened, group, login: await loginOf(group) };
    };
    const open = async () => {
      // The code is looked up again: the call may have waited for its turn.
      const { opened, group, login } = await find();
      refuseUnless(!!opened && !!group && !!login, 404, 'This code opens no game');
      const userId = opened.isHost ? await hostOf(group, login) : login._id;
      if (!opened.isHost) await noteNetwork(userId, address);
      const { teamId: team } = opened;
      return { accessCode, ...(team && { team }), stamped: { token: await createLoginToken(userId) } };
    };
    // People who mistype codes in a hotel don't keep the rest of a group out that has begun to come in there.
    const { opened, login } = await find();
    const isThere = !!login && !opened?.isHost && (await knowsNetwork(login._id, address));
    return isThere ? open() : tryCode(call, open);
  }),
);

wayBack.serve((_call, teamId) =>
  outsidePartitions(async () => {
    const team = await Teams.findOne(teamId, { fields: ['groupId', 'archived'] });
    if (!team || team.archived) return 'none';
    return (await Groups.count({ _id: team.groupId, lobbyGroup: true })) ? 'lobby code' : 'access code';
  }),
);

createGroupToken.serve((call, typed) =>
  tryCode(call, async () => {
    const named = await userNamed(typed);
    const group = named?.groupId ? await Groups.findOne(named.groupId) : undefined;
    const login = group?.lobbyGroup ? await loginOf(group) : undefined;
    refuseUnless(!!login, 404, 'There is no game with this code');
    return { token: await createLoginToken(login._id) };
  }),
);
