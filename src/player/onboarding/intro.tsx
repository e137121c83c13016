import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { type Group, plannedTeams } from '#model/places/groups.ts';
import { anyText, ownText } from '#ui/own-text.ts';
import { Button } from '../ui/button.tsx';
import { useTheme } from '../ui/theme.ts';
import { useWording } from '../ui/wording.ts';

interface IntroProps {
  group: Group;
  individual: boolean;
  teamCount: number;
  groupFull: boolean;
  newTeam(): void;
  /** Leads to the teams that exist; missing as long as there are none. */
  existingTeam?: () => void;
}

/** Greets the players, and asks whether they begin or go on. */
export const Intro = observer(({ group, individual, teamCount, groupFull, newTeam, existingTeam }: IntroProps) => {
  const theme = useTheme();
  const word = useWording();
  const { gameName, gameDescription } = group.game;
  const capacity = { current: teamCount, max: plannedTeams(group) };

  const existing = group.groupMainMode
    ? word('new_player_onboarding_intro_button_join_existing_team')
    : individual
      ? word('new_player_onboarding_intro_button_existing_individual')
      : word('new_player_onboarding_intro_button_existing_team');

  return (
    <>
      <h1 style={themeProvider.heading(theme)}>{anyText(gameName)}</h1>
      <p className="description" style={themeProvider.subtitle(theme)}>
        {ownText(gameDescription)}
      </p>
      {group.lobbyGroup && !existingTeam ? (
        <div className="choices">
          <Button onClick={newTeam}>{i18n.__('continue')}</Button>
        </div>
      ) : (
        <div className="choices">
          {group.locked && !existingTeam && (
            <p style={themeProvider.generalText(theme)}>{i18n.__('group_locked_error')}</p>
          )}
          {!group.locked && (
            <>
              {group.enforceTeamCount && (
                <p style={themeProvider.generalText(theme)}>
                  {individual
                    ? i18n.__('new_player_onboarding_intro_capacity_text_i', capacity)
                    : i18n.__('new_player_onboarding_intro_capacity_text_t', capacity)}
                </p>
              )}
              <Button disabled={groupFull} onClick={newTeam}>
                {individual
                  ? word('new_player_onboarding_intro_button_new_individual')
                  : word('new_player_onboarding_intro_button_new_team')}
              </Button>
            </>
          )}
          <Button disabled={!existingTeam} onClick={existingTeam}>
            {existing}
          </Button>
        </div>
      )}
    </>
  );
});
