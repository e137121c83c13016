import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { Button } from '../ui/button.tsx';
import { PinField } from '../ui/pin-field.tsx';
import { useWording } from '../ui/wording.ts';
import { NameQuestion } from './name-question.tsx';
import type { NewTeam } from './onboarding.ts';
import { Question } from './question.tsx';

interface NewTeamPage {
  /** Teams of this group are single players. */
  individual: boolean;
  team: NewTeam;
}

export const TeamName = observer(({ individual, team, setName }: NewTeamPage & { setName(name: string): void }) => {
  const word = useWording();
  return (
    <NameQuestion
      question={individual ? word('new_player_onboarding_new_individual') : word('new_player_onboarding_new_team')}
      given={team.teamName}
      confirm={name =>
        individual
          ? word('new_player_onboarding_new_individual_button_text', { name })
          : word('new_player_onboarding_new_team_button_text', { name })
      }
      onName={setName}
    />
  );
});

/** Whether a text is a number of players, which is whole. */
const isCount = (typed: string) => /^\d{1,10}$/.test(typed) && Number(typed) > 0;

export const PlayerCount = observer(
  ({ team, setPlayerCount }: Pick<NewTeamPage, 'team'> & { setPlayerCount(count: string): void }) => {
    const word = useWording();
    const [count, setCount] = useState(team.teamPlayerCount ?? '');
    const confirm =
      count === '1'
        ? i18n.__('new_player_onboarding_player_individual_button', { count })
        : i18n.__('new_player_onboarding_player_count_button', { count });
    return (
      <Question
        question={word('new_player_onboarding_player_count')}
        type="number"
        inputMode="numeric"
        min={1}
        confirm={isCount(count) && confirm}
        value={count}
        onChange={setCount}
        onConfirm={() => isCount(count) && setPlayerCount(count)}
      />
    );
  },
);

const pinLength = 4;

export const PincodeNew = observer(
  ({ individual, team, setPincode }: NewTeamPage & { setPincode(pin: string): void }) => {
    const word = useWording();
    const [pin, setPin] = useState(team.teamPIN ?? '');
    const your = i18n.__(individual ? 'your_singular' : 'your_plural');
    const question = word('new_player_onboarding_pin_create', { your });
    return (
      <div className="question">
        <h1 className="asked">{question}</h1>
        <PinField
          label={i18n.__('teamcreate_pin_caption')}
          length={pinLength}
          initial={pin}
          autoFocus
          onChange={setPin}
          onFilled={setPincode}
        />
        {pin.length === pinLength && (
          <Button onClick={() => setPincode(pin)}>
            {i18n.__('new_player_onboarding_pin_create_confirm', { code: pin })}
          </Button>
        )}
      </div>
    );
  },
);
