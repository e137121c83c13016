import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { Group } from '#model/places/groups.ts';
import { type Team, Teams } from '#model/play/teams.ts';
import { published } from '#model/published.ts';
import { clientState } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { activeTeam } from '#ui/client-state.ts';
import { goTo } from '#ui/navigation.ts';
import { ownDeviceId } from '../device.ts';
import { ownDevice } from '../play/own-device.ts';
import { ask } from './dialogs.tsx';
import { useLeaving } from './leaving.tsx';
import { SignButton } from './sign-button.tsx';
import { useTheme } from './theme.ts';

async function leave() {
  const isSure = await ask({
    title: i18n.__('player_logout_confirm_caption'),
    text: i18n.__('player_logout_warning'),
    cancel: i18n.__('player_logout_confirm_cancel'),
    confirm: i18n.__('player_logout_confirm_button'),
  });
  if (isSure) goTo('logout');
}

interface LogoutProps {
  group: Group;
  style?: CSSProperties;
}

const LogoutButton = observer(({ style, onClick }: { style?: CSSProperties; onClick(): void }) => (
  <SignButton
    icon="leave"
    label={i18n.__('player_menu_logout_linktext')}
    className="logout"
    style={style}
    onClick={onClick}
  />
));

const TeamLogout = observer(({ group, team, style }: LogoutProps & { team: Team }) => {
  const deviceId = ownDeviceId();
  useSubscriptions(group.groupMainMode && deviceId ? [published.Devices({ teams: team._id, deviceId })] : []);
  const userDevice = ownDevice(group, team) ?? { main: true };
  const { logOut, choice } = useLeaving({ group, team, theme: useTheme(), userDevice });
  return (
    <>
      <LogoutButton style={style} onClick={logOut} />
      {choice}
    </>
  );
});

/** Leaves the game on this phone, after a question; a phone that has a team leaves that, too. */
export const Logout = observer(({ group, style }: LogoutProps) => {
  const team = Teams.live.findOne(clientState.get(activeTeam));
  return team?.groupId === group._id ? (
    <TeamLogout group={group} team={team} style={style} />
  ) : (
    <LogoutButton style={style} onClick={leave} />
  );
});
