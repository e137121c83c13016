/*
 * Draws a ranking as a table, with a column for each property of the teams. The caller passes in
 * the sorted list; highscoreRows cuts it down and gives each row a look, which the looks map turns
 * into colour classes of the theme. The head takes its property columns from the first entry,
 * while each body row walks its own properties, so the entries must carry the same properties in
 * the same order.
 */
import './highscores.css';
import Users from 'lucide-react/icons/users';
import { observer } from 'mobx-react-lite';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { ThemeFields } from '#core/theme.ts';
import type { PropertyCopy } from '#model/content/properties.ts';
import type { HighscoreEntry } from '#model/play/ranking.ts';
import { anyText } from '#ui/own-text.ts';
import { iconOf } from '#ui/property-icons.ts';
import { ConsoleTable } from '../ui/console-table.tsx';
import { YesNo } from '../ui/yes-no.tsx';
import { type HighscoreRow, highscoreRows } from './highscore-rows.ts';

type Colours = Partial<ThemeFields>;

/**
 * The Record type demands an entry for each look, so a look added to HighscoreRow does not compile
 * until it has colours here.
 */
const looks: Record<HighscoreRow<HighscoreEntry>['look'], (theme: Colours) => string> = {
  plain: theme => inColours(theme, 'itemBackground', 'textItem'),
  striped: theme => inColours(theme, 'background', 'text'),
  chosen: theme => inColours(theme, 'buttonPrimary', 'textButtonPrimary'),
};

/**
 * Head and body cells both take their class from here, so a text column is styled alike from top
 * to bottom; other types get no class.
 */
const classOf = ({ propertyType }: Pick<PropertyCopy, 'propertyType'>) =>
  propertyType === 'string' ? 'words' : undefined;

const PropertyHead = observer(({ property }: { property: PropertyCopy }) => {
  // With an icon the name is no longer visible text, so it moves to the title and the aria-label
  // of the cell.
  const url = iconOf(property);
  const name = anyText(property.propertyName);
  return (
    <th scope="col" aria-label={name} className={classOf(property)}>
      {url ? <img src={url} alt="" title={name} /> : name}
    </th>
  );
});

interface HighscoresProps {
  /** The ranking, the best first. */
  list: readonly HighscoreEntry[];
  theme: Colours;
  individualMode?: boolean;
  /** Shows places up to this one, and that of the chosen team. */
  maxCount?: number;
  /**
   * An id that no team has, such as the 'all' from the scores page, marks no row.
   */
  forceTeam?: string;
  showPlayerCount?: boolean;
}

/** The ranking with all its values. */
export const Highscores = observer((props: HighscoresProps) => {
  // A maxCount that is undefined or 0 sets no limit in highscoreRows.
  const { list, theme, individualMode, maxCount, forceTeam, showPlayerCount } = props;
  return (
    <ConsoleTable className="highscores">
      <thead style={{ ['--scores' as string]: list[0]?.properties.length }}>
        <tr className={looks.plain(theme)}>
          <th scope="col">#</th>
          {showPlayerCount && (
            <th scope="col" aria-label={i18n.__('gameleader_scores_player_count')}>
              <Users size={20} aria-hidden />
            </th>
          )}
          <th scope="col" className="team">
            {i18n.__(individualMode ? 'player_highscores_individual_caption' : 'player_highscores_team_caption')}
          </th>
          {list[0]?.properties.map(property => (
            <PropertyHead key={property._id} property={property} />
          ))}
        </tr>
      </thead>
      <tbody>
        {highscoreRows(list, maxCount, forceTeam).map(({ entry, look }) => (
          <tr key={entry.teamId} className={looks[look](theme)} aria-current={look === 'chosen' || undefined}>
            <td>{entry.position}</td>
            {showPlayerCount && <td>{entry.teamPlayerCount}</td>}
            <th scope="row" className="team">
              {entry.teamName}
            </th>
            {entry.properties.map(({ _id, propertyType, value }) => (
              <td key={_id} className={classOf({ propertyType })}>
                {propertyType === 'boolean' ? <YesNo value={!!value} /> : String(value ?? '')}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </ConsoleTable>
  );
});
