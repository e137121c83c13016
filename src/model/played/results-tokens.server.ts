import { isForAll } from '#core/end-email-text.ts';
import { isSigned, sign } from '#platform/server/signing.ts';
import type { GameTypeSettings } from '../content/game-types.ts';
import { type Group, Groups } from '../places/groups.ts';
import { type Team, Teams } from '../play/teams.ts';

const purpose = 'results of one team';

const isOwn = (setting: string | undefined) => setting !== 'none' && !isForAll(setting);
const keepsTeamsApart = ({ gameTypeSendScores, gameTypeSendPhotos }: GameTypeSettings) =>
  isOwn(gameTypeSendScores) || isOwn(gameTypeSendPhotos);

/** The token of a link to a group's results. Where teams see their own alone, that of a team opens no other's. */
export const resultsToken = ({ _id, publicToken, game }: Group, teamId: string | undefined): string | undefined =>
  publicToken && teamId && keepsTeamsApart(game.genericProperties) ? sign(purpose, _id, teamId) : publicToken;

/** The group to which a link leads, and the team for which alone it is. */
export async function behindLink(
  token: string,
  teamId: string | undefined,
): Promise<{ group?: Group; onlyFor?: Team['_id'] }> {
  const group = await Groups.findOne({ publicToken: token });
  if (group || !teamId) return { group };
  const team = await Teams.findOne(teamId, { fields: ['groupId'] });
  if (!team || !isSigned(token, purpose, team.groupId, teamId)) return {};
  return { group: await Groups.findOne(team.groupId), onlyFor: teamId };
}
