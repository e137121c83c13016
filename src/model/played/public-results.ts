import { orNothing, text } from '#platform/shared/arguments.ts';
import type { Document } from '#platform/shared/documents.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import type { GameTypeSettings } from '../content/game-types.ts';
import type { Icon } from '../office/icons.ts';
import type { Theme } from '../office/themes.ts';
import type { Group } from '../places/groups.ts';
import type { Location } from '../places/locations.ts';
import type { ScoreLine } from '../play/ranking.ts';
import type { Team } from '../play/teams.ts';
import type { Upload } from '../play/uploads.ts';

type ShownSettings = Pick<
  GameTypeSettings,
  'gameTypeSendScores' | 'gameTypeSendPhotos' | 'gameTypeSendScoresLink' | 'gameTypeSendScoresLinkText'
>;

/** What everybody may see of a game who has its public link. */
export interface PublicResults {
  group: Pick<Group, '_id' | 'groupName' | 'groupLanguages' | 'groupGameDate' | 'archived'> & {
    game: Pick<Location, 'gameName'> & { genericProperties: ShownSettings };
  };
  teams: (Pick<Team, '_id' | 'teamName' | 'teamLanguage'> & {
    /** When the team last played (ms); absent when it never did. */
    lastPlay?: number;
  })[];
  /** When a team last played: the group is kept for half a year after it. Servers of the version before don't tell. */
  lastPlay?: number;
  /** The ranking, the best first; of a game that tells only the own scores, those alone. */
  ranking: ScoreLine[];
  uploads: Pick<Upload, '_id' | 'teamId' | 'fileInfo'>[];
  theme?: Document & Pick<Theme, 'newTheme'>;
  /** The icons of the properties that are shown. */
  icons: Icon[];
  logoUrl?: string;
}

/** Gives the results of the game with this public token, for the team named or for anybody. */
export const getDataFromToken = serverOperation(
  'getDataFromToken',
  [orNothing(text(0, 200)), orNothing(text(0, 100))],
  answers<PublicResults>(),
);
