import { useEffect, useRef, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import type { Group } from '#model/places/groups.ts';
import type {
  findAllSupportDevices as FindAllSupportDevices,
  logoutDevice as LogoutDevice,
} from '#model/play/device-operations.ts';
import type { Device } from '#model/play/devices.ts';
import { isMadeInAdvance, type Team, Teams } from '#model/play/teams.ts';
import { published } from '#model/published.ts';
import { clientState } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { remote } from '#platform/client/remote.ts';
import { activeTeam } from '#ui/client-state.ts';
import { MainSwitch } from '#ui/main-switch.tsx';
import { goTo } from '#ui/navigation.ts';
import { ownDeviceId } from '../device.ts';
import { ownDevice } from '../play/own-device.ts';
import type { UserDevice } from '../play/play.ts';
import { ask } from './dialogs.tsx';
import { useTheme } from './theme.ts';

const findAllSupportDevices = remote<typeof FindAllSupportDevices>('findAllSupportDevices');
const logoutDevice = remote<typeof LogoutDevice>('logoutDevice');

/** Milliseconds to wait for the server after a tap, for example without a connection. */
const millisecondsToAnswer = 3000;

/** A phone in its game, and in its team when it has one. */
interface PlayersPhone {
  group: Group;
  team: Team | undefined;
  theme: PlayerTheme;
  userDevice: UserDevice;
}

/**
 * The phones to which this one may hand the lead: only the main device has some. Others join at any time, so a choice
 * that depends on them asks again.
 */
function useSupportDevices({
  group,
  team,
  userDevice,
}: PlayersPhone): readonly [known: readonly Device[], askAgain: () => Promise<readonly Device[]>] {
  const [known, setKnown] = useState<readonly Device[]>([]);
  const deviceId = 'deviceId' in userDevice ? userDevice.deviceId : undefined;
  const fetchDevices = async () => {
    const found = group.groupMainMode && team ? await findAllSupportDevices(team._id, deviceId).catch(() => []) : [];
    setKnown(found);
    return found;
  };
  const knownInTime = () => new Promise<typeof known>(done => setTimeout(done, millisecondsToAnswer, known));
  // biome-ignore lint/correctness/useExhaustiveDependencies: after a hand-over the answer is another one.
  useEffect(() => void fetchDevices(), [team?._id, userDevice.main]);
  return [known, () => Promise.race([fetchDevices(), knownInTime()])];
}

/** What the players need to come back, if they can. */
function wayBackText({ group, team, userDevice }: PlayersPhone): string {
  if (!team) return i18n.__('player_logout_warning');
  if (group.groupIsInstant && !isMadeInAdvance(team)) return i18n.__('player_logout_confirm_text_instant');
  const isLeading = group.groupMainMode && userDevice.main;
  return i18n.__(isLeading ? 'player_logout_confirm_text_main' : 'player_logout_confirm_text');
}

/** The ways in which a phone leaves its team, or its lead: a team that has other phones never stays without one that leads. */
export function useLeaving(place: PlayersPhone) {
  const { group, team, theme, userDevice } = place;
  const [isSwitching, setSwitching] = useState(false);
  const [devices, askForDevices] = useSupportDevices(place);
  const deviceId = 'deviceId' in userDevice ? userDevice.deviceId : undefined;
  const isWaiting = useRef(false);

  /** Says whether the phone has left. */
  const logOut = async (): Promise<boolean> => {
    // The question comes after a moment: a second tap would bring it twice.
    if (isWaiting.current) return false;
    isWaiting.current = true;
    const others = userDevice.main ? await askForDevices() : [];
    isWaiting.current = false;
    if (others.length > 0) {
      const goesOn = await ask({
        title: i18n.__('player_logout_main_confirm_caption'),
        text: i18n.__('player_logout_main_confirm_text'),
        confirm: i18n.__('player_logout_main_confirm_button'),
      });
      if (goesOn) setSwitching(true);
      return false;
    }
    const isSure = await ask({
      title: i18n.__('player_logout_confirm_caption'),
      text: (
        <>
          <p>{wayBackText(place)}</p>
          {group.lobbyGroup && <p>{`${fixed.gameCode}: ${group.groupName}`}</p>}
        </>
      ),
      cancel: i18n.__('player_logout_confirm_cancel'),
      confirm: i18n.__('player_logout_confirm_button'),
    });
    if (!isSure) return false;
    if (team) logoutDevice(team._id, deviceId).catch(error => console.warn(error));
    goTo('logout');
    return true;
  };
  const handOver = () => askForDevices().then(() => setSwitching(true));

  const choice = isSwitching && team && (
    <MainSwitch
      teamId={team._id}
      devices={devices}
      mainId={deviceId}
      theme={theme}
      close={() => setSwitching(false)}
      ask={ask}
    />
  );
  return { logOut, handOver, choice };
}

/** The same for pages outside the game. */
export function useLeavingGroup(group: Group) {
  const own = Teams.live.findOne(clientState.get(activeTeam));
  const team = own?.groupId === group._id ? own : undefined;
  const deviceId = ownDeviceId();
  useSubscriptions(group.groupMainMode && team && deviceId ? [published.Devices({ teams: team._id, deviceId })] : []);
  return useLeaving({ group, team, theme: useTheme(), userDevice: ownDevice(group, team) ?? { main: true } });
}
