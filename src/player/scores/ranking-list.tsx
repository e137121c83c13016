import './ranking-list.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { Icon } from '#model/office/icons.ts';
import type { ScoreLine } from '#model/play/ranking.ts';
import { anyText } from '#ui/own-text.ts';
import { iconOf } from '#ui/property-icons.ts';
import { Card } from '../ui/card.tsx';
import { PropertyValue } from './property-value.tsx';

interface RankingListProps {
  highscoreList: readonly ScoreLine[];
  /** Stands out among the others. */
  ownTeamId?: string;
  /** Used in place of the icons in the database. */
  passedIcons?: readonly Icon[];
}

/** All teams, the best first. */
export const RankingList = observer(({ highscoreList, ownTeamId, passedIcons }: RankingListProps) => (
  <Card className="rankingList">
    <table>
      <thead>
        <tr>
          <th scope="col">#</th>
          <th scope="col">{i18n.__('player_highscores_team_caption')}</th>
          {highscoreList[0]?.properties.map(property => {
            const name = anyText(property.propertyName);
            const url = iconOf(property, passedIcons);
            return (
              <th key={property._id} scope="col" aria-label={name}>
                {url && <img src={url} alt="" title={name} />}
              </th>
            );
          })}
        </tr>
      </thead>
      <tbody>
        {highscoreList.map(({ teamId, teamName, position, properties }) => (
          <tr key={teamId} aria-current={teamId === ownTeamId || undefined}>
            <td>{position}</td>
            <th scope="row">{teamName}</th>
            {properties.map(({ _id, value }) => (
              <td key={_id}>
                <PropertyValue value={value} />
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  </Card>
));
