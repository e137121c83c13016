import './triggers-page.css';
import { Button, Loader } from '@mantine/core';
import Clock from 'lucide-react/icons/clock';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';
import type { Team } from '#model/play/teams.ts';
import { anyText } from '#ui/own-text.ts';
import { useNow } from '#ui/use-now.ts';
import { useConsole } from '../console.ts';
import { askFirst } from '../ui/ask-first.ts';
import { PageBody } from '../ui/page-body.tsx';
import { GameleaderTeamSelect } from '../ui/team-select.tsx';
import { fire, isFiring } from './fire.ts';
import { isUsed, offeredTriggers, timeoutOf, timeText } from './trigger-rules.ts';

interface TriggerButtonProps {
  trigger: TriggerCopy;
  team: Team | 'all';
  now: number;
  /** Nobody is there whom it would reach. */
  isIdle: boolean;
  onClick(): void;
}

const TriggerButton = observer(({ trigger, team, now, isIdle, onClick }: TriggerButtonProps) => {
  const { groupId, theme } = useConsole();
  const steps = team === 'all' ? [] : team.eventSteps;
  const isOnItsWay = isFiring(groupId, trigger._id, team === 'all' ? undefined : team._id);
  return (
    <Button
      className={inColours(theme, 'buttonPrimary', 'textButtonPrimary')}
      size="xl"
      fullWidth
      leftSection={
        isOnItsWay ? (
          <Loader size={22} color="currentcolor" />
        ) : (
          trigger.eventType === 'timer' && <Clock size={22} aria-hidden />
        )
      }
      disabled={isIdle || isOnItsWay || isUsed(trigger, steps)}
      onClick={onClick}
    >
      <span>
        {anyText(trigger.eventName)}{' '}
        {trigger.eventType === 'timer' && team !== 'all' && (
          <span className="time-left">{timeText(trigger, steps, now)}</span>
        )}
      </span>
    </Button>
  );
});

/** Fires the triggers that wait for the game leader, for one team or for all of them. */
export default observer(function GameleaderTriggers() {
  const { group, groupId, teams, theme } = useConsole();
  const [selectedTeamId, setSelectedTeamId] = useState('none');
  const now = useNow();
  const team = selectedTeamId === 'all' ? 'all' : teams.find(({ _id }) => _id === selectedTeamId);

  async function confirm(trigger: TriggerCopy, team: Team | 'all'): Promise<void> {
    const names = { trigger: anyText(trigger.eventName) };
    const question =
      team === 'all'
        ? i18n.markup('gameleader_events_confirm_all_description', names)
        : i18n.markup('gameleader_events_confirm_description', { ...names, team: team.teamName });
    if (!(await askFirst(question))) return;
    const timeout = timeoutOf(trigger);
    fire({
      groupId,
      triggerId: trigger._id,
      triggerName: names.trigger,
      ...(team !== 'all' && { team: { id: team._id, name: team.teamName } }),
      ...(timeout && { timeout, visible: trigger.genericProperties.eventVisible }),
    });
  }

  return (
    <PageBody>
      <GameleaderTeamSelect
        theme={theme}
        teams={teams}
        firstNull
        selected={team ? selectedTeamId : 'none'}
        changeHandler={({ currentTarget }) => setSelectedTeamId(currentTarget.value)}
      />
      {team ? (
        offeredTriggers(group.game.events).map(trigger => (
          <TriggerButton
            key={trigger._id}
            trigger={trigger}
            team={team}
            now={now}
            isIdle={!!group.archived || !teams.length}
            onClick={() => void confirm(trigger, team)}
          />
        ))
      ) : (
        <p className="choose-team">{i18n.__('gameleader_events_select_team_message')} ↰</p>
      )}
    </PageBody>
  );
});
