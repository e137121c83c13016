import { ActionIcon } from '@mantine/core';
import CircleX from 'lucide-react/icons/circle-x';
import Lock from 'lucide-react/icons/lock';
import LockOpen from 'lucide-react/icons/lock-open';
import { observer } from 'mobx-react-lite';
import { inColours } from '#core/colour-classes.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { Icons } from '#model/office/icons.ts';
import type { Team } from '#model/play/teams.ts';
import { useConsole } from '../console.ts';
import type { TrackMapState } from './track-map-state.ts';

interface ViewBarProps {
  state: TrackMapState;
  /** The chosen team. */
  team: Team | undefined;
  /** The team's position is known. */
  isTracked: boolean;
}

/** Tells whose triggers the map shows, and lets them be moved. */
export const ViewBar = observer(({ state, team, isTracked }: ViewBarProps) => {
  const colours = inColours(useConsole().theme, 'itemBackground', 'textItem');
  if (team && !(isTracked && team.teamName)) {
    return (
      <footer className={`view-bar empty ${colours}`}>
        <p>{i18n.__('gameleader_map_select_to_display')}</p>
      </footer>
    );
  }
  const icon = Icons.live.findOne(team?.playerIconId)?.url;
  const Sign = state.moveMarkers ? Lock : LockOpen;
  return (
    <footer className={`view-bar ${colours}`}>
      <ActionIcon
        size={44}
        c="inherit"
        aria-label={i18n.__('gameleader_map_move_triggers')}
        aria-pressed={state.moveMarkers}
        onClick={state.toggleMoving}
      >
        <Sign size={22} aria-hidden />
      </ActionIcon>
      <p>
        <b>{i18n.__('gameleader_map_for')}</b> <span>{team?.teamName ?? fixed.groupAndAllTeams}</span>{' '}
        {icon && <img className="view-icon" src={icon} alt="" />}
      </p>
      <ActionIcon
        size={44}
        c="inherit"
        aria-label={i18n.__('close')}
        style={{ visibility: team ? undefined : 'hidden' }}
        onClick={state.showGroup}
      >
        <CircleX size={22} aria-hidden />
      </ActionIcon>
    </footer>
  );
});
