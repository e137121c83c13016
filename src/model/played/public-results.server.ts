import { isForAll } from '#core/end-email-text.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { selection } from '#platform/shared/filters.ts';
import { refuseUnless } from '../access.ts';
import { logoOf } from '../mails/game-mails.server.ts';
import { Icons } from '../office/icons.ts';
import { isFallback, oldest, Themes } from '../office/themes.ts';
import type { Group } from '../places/groups.ts';
import { eldestFirst, type HighscoreEntry, rankedFields, rankingOf, type ScoreLine } from '../play/ranking.ts';
import { sentUploads } from '../play/sent-uploads.server.ts';
import { hasPlayed, lastPlayOf, type Team, Teams } from '../play/teams.ts';
import { getDataFromToken, type PublicResults } from './public-results.ts';
import { behindLink } from './results-tokens.server.ts';

const shownSettings = ['SendScores', 'SendPhotos', 'SendScoresLink', 'SendScoresLinkText'];
const shownGroup = selection([
  ...['groupName', 'groupLanguages', 'groupGameDate', 'archived', 'game.gameName'],
  ...shownSettings.map(name => `game.genericProperties.gameType${name}`),
]);

const shownUpload = selection(['teamId', 'fileInfo.url', 'fileInfo.subDirectory']);

/** A line of the ranking without the values that the game keeps to itself. */
const shownLine = ({ teamId, teamName, position, properties }: HighscoreEntry): ScoreLine => ({
  teamId,
  teamName,
  position,
  properties: properties.map(({ _id, value, propertyName, genericProperties: { propertyIconId } }) => ({
    _id,
    value,
    propertyName,
    genericProperties: { propertyIconId },
  })),
});

type PlayedTeam = Pick<Team, '_id' | 'teamName' | 'teamLanguage' | 'created' | 'lastUpdated' | 'firstSeen'>;

const shownTeam = (team: PlayedTeam): PublicResults['teams'][number] => ({
  _id: team._id,
  teamName: team.teamName,
  teamLanguage: team.teamLanguage,
  ...(hasPlayed(team) && { lastPlay: team.lastUpdated }),
});

async function themeOf({ game }: Group) {
  const { gameTypeTheme } = game.genericProperties;
  const own = gameTypeTheme && (await Themes.findOne(gameTypeTheme));
  const [fallback] = own ? [] : await Themes.find(isFallback, oldest);
  const theme = own || fallback;
  return theme && { _id: theme._id, newTheme: theme.newTheme };
}

getDataFromToken.serve((_call, token, teamId) =>
  outsidePartitions(async () => {
    const { group, onlyFor } = token ? await behindLink(token, teamId ?? undefined) : {};
    refuseUnless(!!group, 404, 'There are no results behind this link');
    const { gameTypeSendScores: scores, gameTypeSendPhotos: photos } = group.game.genericProperties;
    const groupId = group._id;
    const fields = [...rankedFields, 'teamLanguage', 'properties', 'created', 'lastUpdated', 'firstSeen'] as const;
    const played = await Teams.find({ groupId }, { ...eldestFirst, fields });
    const ownId = played.length === 1 ? played[0]?._id : teamId;
    const ranking = rankingOf(group.game, played)
      .filter(line => scores !== 'none' && (isForAll(scores) || line.teamId === ownId))
      .map(shownLine);
    const sent = { groupId, ...(!isForAll(photos) && teamId && { teamId }) };
    const uploads = photos === 'none' ? [] : (await sentUploads(sent)).byTeams;
    const iconIds = ranking.flatMap(({ properties }) =>
      properties.flatMap(({ genericProperties: { propertyIconId } }) => propertyIconId ?? []),
    );
    return {
      group: shownGroup(group),
      teams: played.filter(({ _id }) => !onlyFor || _id === onlyFor || isForAll(photos)).map(shownTeam),
      lastPlay: lastPlayOf(played),
      ranking,
      uploads: uploads.map(shownUpload),
      theme: await themeOf(group),
      icons: await Icons.find({ _id: { in: [...new Set(iconIds)] } }, { fields: ['url'] }),
      logoUrl: await logoOf(group),
    };
  }),
);
