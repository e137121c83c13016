import { i18n } from '#core/i18n/i18n.ts';
import { withoutMarks } from '#core/inline-marks.ts';
import { translatePrioritized } from '#core/languages.ts';
import { byId } from '#core/values.ts';
import { partsOf } from '#platform/server/portions.ts';
import type { Action } from '../content/actions.ts';
import type { Group } from '../places/groups.ts';
import type { Answer } from '../play/answers.ts';
import type { LiveLogItem } from '../play/live-log.ts';
import type { Team } from '../play/teams.ts';
import { triggerIdOf } from '../play/trigger-key.ts';
import type { Upload } from '../play/uploads.ts';
import { type Cell, longWorkbook } from './long-workbook.server.ts';
import type { PlayedRecords } from './played-records.server.ts';

interface Played extends PlayedRecords {
  group: Pick<Group, 'game'>;
  teams: readonly Pick<Team, '_id' | 'teamName'>[];
  uploads: readonly Pick<Upload, '_id' | 'fileInfo'>[];
  /** This server's address, for files that lie on it. */
  site: string;
}

/** Rows that a sheet can have, without its headings: what is more would be lost. */
const mostRecords = 2 ** 20 - 1;

/** The engine writes these signs into its messages; all else is text. */
const plain = (message = ''): string =>
  withoutMarks(
    message
      .replace(/<i class='fi-check[^<>]*>/g, '✓')
      .replace(/<i class='fi-x[^<>]*>/g, '✗')
      .split('<br>')
      .map(line => line.trim())
      .join('\n'),
  );

// biome-ignore lint/suspicious/noControlCharactersInRegex: a spreadsheet that holds them doesn't open.
const unwritable = /[\u0000-\u0008\u000B\u000C\u000E-\u001F\uFFFE\uFFFF]/g;

const cell = (value: Cell): Cell => (typeof value === 'string' ? value.replace(unwritable, '') : value);

/** What a team answered, as people read it: an option with its text, a photo or video by its address. */
function answerText(
  { answer }: Answer,
  action: Action | undefined,
  uploads: ReadonlyMap<string, Pick<Upload, 'fileInfo'>>,
  site: string,
) {
  if (action?.actionType === 'askmcquestion') {
    const { answerA: A, answerB: B, answerC: C, answerD: D } = action.genericProperties;
    const option = withoutMarks(translatePrioritized({ A, B, C, D }[answer]));
    return option ? `${answer} - ${option}` : answer;
  }
  const url = uploads.get(answer)?.fileInfo.url;
  if (!url) return answer;
  return URL.canParse(url, site) ? new URL(url, site).href : url;
}

/** A played group's answers and live log as a workbook, which is made while it is sent. */
export function recordsWorkbook(
  { group, teams, uploads, steps, answers, site }: Played,
  language?: string,
): AsyncIterable<Uint8Array> {
  const text = (key: Parameters<typeof i18n.__>[0]) => i18n.__(key, {}, language);
  const [team, upload, action, trigger] = [
    byId(teams),
    byId(uploads),
    byId(group.game.actions),
    byId(group.game.events),
  ];
  const start = ({ createdAt, teamId }: Answer | LiveLogItem) => [createdAt, team.get(teamId)?.teamName];
  const answered = (answer: Answer) => {
    const asked = action.get(answer.actionId);
    const { question, title } = asked?.genericProperties ?? {};
    const given = answerText(answer, asked, upload, site);
    return [
      ...start(answer),
      withoutMarks(translatePrioritized(question) || translatePrioritized(title)),
      given,
      answer.correct,
    ];
  };
  const walked = (step: LiveLogItem) => [
    ...start(step),
    translatePrioritized(trigger.get(triggerIdOf(step.eventId))?.eventName),
    plain(step.validateStepResult.message),
  ];
  function* rows<T>(headings: Parameters<typeof text>[0][], records: readonly T[], rowOf: (record: T) => Cell[]) {
    yield [text('download_logs_time'), text('download_logs_team'), ...headings.map(text)];
    for (const record of records) yield rowOf(record).map(cell);
  }
  const sheetsOf = <T>(
    name: string,
    headings: Parameters<typeof text>[0][],
    records: readonly T[],
    rowOf: (record: T) => Cell[],
  ) =>
    (records.length ? [...partsOf(records, mostRecords)] : [[]]).map((some, i) => ({
      name: i ? `${name} ${i + 1}` : name,
      rows: rows(headings, some, rowOf),
    }));
  const sheets = [
    ...sheetsOf(
      text('download_logs_answers_sheet'),
      ['download_logs_question', 'download_logs_answer', 'download_logs_correct'],
      answers,
      answered,
    ),
    ...sheetsOf(text('download_logs_steps_sheet'), ['download_logs_trigger', 'download_logs_result'], steps, walked),
  ];
  return longWorkbook(sheets, [20, 24, 40, 60, 10]);
}
