import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { DeviceRecord } from '#model/play/devices.ts';
import type { validateTeamCode as ValidateTeamCode } from '#model/play/team-operations.ts';
import { remote } from '#platform/client/remote.ts';
import { refusalText } from '#ui/refusal-text.ts';
import { Loader } from '../ui/loader.tsx';
import { PinField } from '../ui/pin-field.tsx';
import { ErrorMessage } from '../ui/text-field.tsx';
import type { ChosenTeam } from './onboarding.ts';

const validateTeamCode = remote<typeof ValidateTeamCode>('validateTeamCode');

interface PincodeCheckProps {
  individual: boolean;
  deviceInfo: DeviceRecord;
  mainMode: boolean;
  team: ChosenTeam;
  /** The team's access code, which opens it by itself; the PIN still does when the code doesn't. */
  accessCode?: string;
  groupId: string;
  /** Leads to a team of one's own; missing where none is taken. */
  newTeam?: () => void;
  onJoin(teamId: string): void;
}

/** The phone shows that it belongs to the team, by the team's PIN or its access code. */
export const PincodeCheck = observer(({ individual, team, accessCode, newTeam, ...rest }: PincodeCheckProps) => {
  const { deviceInfo, mainMode, groupId, onJoin } = rest;
  const [isWrong, setWrong] = useState(false);
  const [failure, setFailure] = useState<unknown>();
  const [isChecking, setChecking] = useState(false);
  const [tries, setTries] = useState(0);
  const { _id: teamId, teamName = '' } = team;

  const check = async (code: string, isPIN: boolean) => {
    const language = i18n.getLanguage();
    const deviceLanguage = isPIN ? language : undefined;
    const device = mainMode ? { ...deviceInfo, ...(deviceLanguage && { deviceLanguage }) } : null;
    setChecking(true);
    setFailure(undefined);
    const isRight = await validateTeamCode(groupId, teamId, code, device, isPIN, language).catch(setFailure);
    setChecking(false);
    if (isRight) return onJoin(teamId);
    setWrong(true);
    if (isPIN) setTries(tries + 1);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: the code counts once, when the player arrives with it.
  useEffect(() => {
    if (accessCode && teamId) void check(accessCode, false);
  }, []);

  const tooManyTries = refusalText(failure, '');
  return (
    <div className="question">
      <h1 className="asked">
        {teamName ? `${i18n.__('new_player_onboarding_pin_check')} ${teamName}.` : i18n.__('teamcreate_pin_caption')}
      </h1>
      <PinField
        // A new key makes a new, empty field.
        key={tries}
        label={i18n.__('teamcreate_pin_caption')}
        length={4}
        autoFocus
        isWrong={isWrong}
        onChange={() => setWrong(false)}
        onFilled={pin => void check(pin, true)}
      />
      {isWrong && tooManyTries && <ErrorMessage>{tooManyTries}</ErrorMessage>}
      {isWrong && !tooManyTries && newTeam && (
        <ErrorMessage>
          {i18n.__('new_player_onboarding_pin_check_help', { team: teamName })}
          <br />
          <button type="button" className="textLink" onClick={newTeam}>
            {i18n.__(
              individual
                ? 'new_player_onboarding_intro_button_new_individual'
                : 'new_player_onboarding_intro_button_new_team',
            )}
          </button>
        </ErrorMessage>
      )}
      {isChecking && <Loader />}
    </div>
  );
});
