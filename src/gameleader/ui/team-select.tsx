import { NativeSelect } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { ChangeEvent } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { Team } from '#model/play/teams.ts';

type ListedTeam = Pick<Team, '_id' | 'teamName'>;

interface TeamSelectProps {
  theme: { background?: string };
  teams: readonly ListedTeam[];
  /** Gets the event of a choice, whose value is a team's id, "all" or "none". */
  changeHandler(event: ChangeEvent<HTMLSelectElement>): void;
  selected?: string;
  /** The list begins with "none". */
  firstNull?: boolean;
  /** The list has no "all"; "none" then stands for all teams. */
  hideAllOption?: boolean;
}

/** The options of the list: a team, every team or none. */
export function teamOptions({ teams, firstNull, hideAllOption }: Omit<TeamSelectProps, 'theme' | 'changeHandler'>) {
  const all = i18n.__('gameleader_all_teams_caption');
  return [
    ...(firstNull
      ? [{ value: 'none', label: hideAllOption ? all : i18n.__('gameleader_teamselection_none_message') }]
      : []),
    ...teams.map(({ _id, teamName }) => ({ value: _id, label: teamName })),
    ...(hideAllOption ? [] : [{ value: 'all', label: all }]),
  ];
}

/** Chooses the team that a page is about; the page keeps the choice. The phone's own list opens: nothing is faster. */
export const GameleaderTeamSelect = observer(({ theme, changeHandler, ...choice }: TeamSelectProps) => (
  <div className={theme.background}>
    <NativeSelect
      size="lg"
      aria-label={i18n.__('gameleader_teamselection_caption')}
      value={choice.selected}
      onChange={changeHandler}
      data={teamOptions(choice)}
    />
  </div>
));
