/*
 * Shows how many attempts the teams needed, with their share and names, from rows that attemptRows
 * has already counted and ordered. A row without a number stands for the teams that have not found
 * the answer; it gets its own caption and the key 'none'.
 */
import { observer } from 'mobx-react-lite';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { useConsole } from '../console.ts';
import { ConsoleTable } from '../ui/console-table.tsx';
import type { AttemptRow } from './answer-rows.ts';
import { TeamNames } from './team-names.tsx';

/**
 * Tests for undefined, the mark of the teams without a right answer. One attempt takes the
 * singular text, as in "1" plus attempt, and other numbers take the plural.
 */
const captionOf = ({ attempts }: AttemptRow) =>
  attempts === undefined
    ? i18n.__('gameleader_stats_not_correct')
    : `${attempts} ${i18n.__(attempts === 1 ? 'gameleader_stats_attempt' : 'gameleader_stats_attempts')}`;

/** How soon the teams found the right answer. */
export const AttemptTable = observer(({ rows }: { rows: readonly AttemptRow[] }) => {
  const { theme } = useConsole();
  return (
    <ConsoleTable className="statistics">
      <thead>
        <tr className={inColours(theme, 'itemBackground', 'textItem')}>
          <th scope="col">{i18n.__('gameleader_stats_attempts_heading')}</th>
          <th scope="col">{i18n.__('gameleader_stats_percentage')}</th>
          <th scope="col">{i18n.__('gameleader_stats_team')}</th>
        </tr>
      </thead>
      <tbody>
        {rows.map(row => (
          <tr key={row.attempts ?? 'none'}>
            <td>{captionOf(row)}</td>
            <td className="share">{row.percentage} %</td>
            <td>
              <TeamNames teamIds={row.teamIds} />
            </td>
          </tr>
        ))}
      </tbody>
    </ConsoleTable>
  );
});
