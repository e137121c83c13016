import { madeByStrangers } from '#allowances.ts';
import { told } from '#core/i18n/refusals.ts';
import { randomCode } from '#core/texts.ts';
import { userNamed } from '#platform/server/accounts/names.ts';
import { createLoginToken } from '#platform/server/accounts/records.ts';
import { limitStrangers } from '#platform/server/guesses.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { refuseUnless } from '../access.ts';
import { Icons } from '../office/icons.ts';
import { createLobbyGroup, getLobbyLocationData } from './code-login.ts';
import { today, writeGameDay } from './game-day.ts';
import { addLobbyGroup } from './group-creation.server.ts';
import { Groups, lacksEmail } from './groups.ts';
import { lobbyLocationIds } from './lobby-locations.ts';
import { Games, type Location } from './locations.ts';

/** The Locations that the deployment names, as far as their customers still offer them. */
const lobbyLocations = (): Promise<Location[]> =>
  Games.find({ _id: { in: lobbyLocationIds() }, lobbySupport: true, archived: { not: true } });

/** A free name for a group. Its players type it as their code. */
async function freshLobbyCode(): Promise<string> {
  const groupName = randomCode(5);
  const isTaken = (await userNamed(groupName)) || (await Groups.findOne({ groupName }));
  return isTaken ? freshLobbyCode() : groupName;
}

createLobbyGroup.serve(({ server }, gameId) =>
  outsidePartitions(async () => {
    const location = (await lobbyLocations()).find(({ _id }) => _id === gameId);
    refuseUnless(!!location, 403, told('login_lobby_gone', {}, 'addLobbyGroup - Unauthorized'));
    limitStrangers('lobby game', server?.address ?? '', madeByStrangers.games);
    const loginId = await addLobbyGroup({
      gameId,
      groupName: await freshLobbyCode(),
      groupGameDate: writeGameDay(today()),
      groupLanguages: location.gameLanguages,
      // More may join: nothing enforces the number.
      groupTeamCount: 1,
      groupMakeTeamsMode: 'teams',
      ...(lacksEmail({}, location.genericProperties) && { groupFields: ['email'] }),
    });
    return { token: await createLoginToken(loginId) };
  }),
);

getLobbyLocationData.serve(() =>
  outsidePartitions(async () => {
    const offered = await lobbyLocations();
    const iconOf = ({ gameIconId, genericProperties }: Location) => gameIconId || genericProperties.gameTypeIconId;
    const icons = await Icons.find({ _id: { in: offered.flatMap(location => iconOf(location) ?? []) } });
    return offered.map(location => ({
      _id: location._id,
      gameName: location.gameName,
      icon: { url: icons.find(({ _id }) => _id === iconOf(location))?.url },
    }));
  }),
);
