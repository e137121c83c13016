/*
 * Draws a ranking as a table, with a column for each score and a row for each team. The order and
 * the places come from the caller; nothing is sorted here. The first line supplies the column
 * headings, while the rows write out their own properties one after another. The lines must
 * therefore hold the same properties in the same order, or values end up under the wrong heading.
 * An empty ranking leaves just the headings for place and team.
 */
import './ranking-list.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { Icon } from '#model/office/icons.ts';
import type { ScoreLine } from '#model/play/ranking.ts';
import { LongList } from '#ui/long-list.tsx';
import { anyText } from '#ui/own-text.ts';
import { iconOf } from '#ui/property-icons.ts';
import { Card } from '../ui/card.tsx';
import { PropertyValue } from './property-value.tsx';

interface RankingListProps {
  highscoreList: readonly ScoreLine[];
  /** The own team, which stands out among the others. */
  ownTeamId?: string;
  /** Icons to use in place of those in the database. */
  passedIcons?: readonly Icon[];
}

/**
 * LongList gets records with an _id, which a ranking line does not have under that name, so the
 * team's id is put beside the line.
 */
interface Row {
  _id: string;
  line: ScoreLine;
}

/** All teams, the best first. */
export const RankingList = observer(({ highscoreList, ownTeamId, passedIcons }: RankingListProps) => (
  <Card className="rankingList">
    <table>
      <thead style={{ ['--scores' as string]: highscoreList[0]?.properties.length }}>
        <tr>
          <th scope="col">#</th>
          <th scope="col">{i18n.__('player_highscores_team_caption')}</th>
          {highscoreList[0]?.properties.map(property => {
            const name = anyText(property.propertyName);
            // A column with an icon shows that instead of its name, to stay narrow; the name
            // remains as its label and tooltip.
            const url = iconOf(property, passedIcons);
            return (
              <th key={property._id} scope="col" aria-label={name}>
                {url ? <img src={url} alt="" title={name} /> : <span>{name}</span>}
              </th>
            );
          })}
        </tr>
      </thead>
      <tbody>
        <LongList
          of="table"
          records={highscoreList.map(line => ({ _id: line.teamId, line }))}
          rowHeight={45}
          textOf={({ line }: Row) => `${line.position} ${line.teamName}`}
        >
          {({ _id, line: { teamName, position, properties } }: Row) => (
            <tr aria-current={_id === ownTeamId || undefined}>
              <td>{position}</td>
              <th scope="row">{teamName}</th>
              {properties.map(({ _id, value }) => (
                <td key={_id}>
                  <PropertyValue value={value} />
                </td>
              ))}
            </tr>
          )}
        </LongList>
      </tbody>
    </table>
  </Card>
));
