import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import type { Group } from '#model/places/groups.ts';
import type {
  findAllSupportDevices as FindAllSupportDevices,
  logoutDevice as LogoutDevice,
} from '#model/play/device-operations.ts';
import type { Device } from '#model/play/devices.ts';
import { isMadeInAdvance, type Team } from '#model/play/teams.ts';
import { remote } from '#platform/client/remote.ts';
import { MainSwitch } from '#ui/main-switch.tsx';
import { goTo } from '#ui/navigation.ts';
import type { UserDevice } from '../play/play.ts';
import { ask } from './dialogs.tsx';

const findAllSupportDevices = remote<typeof FindAllSupportDevices>('findAllSupportDevices');
const logoutDevice = remote<typeof LogoutDevice>('logoutDevice');

/** Milliseconds to wait for the server after a tap, for example without a connection. */
const millisecondsToAnswer = 3000;

/** A phone in its team. */
interface TeamPhone {
  group: Group;
  team: Team;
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
}: TeamPhone): readonly [known: readonly Device[], askAgain: () => Promise<readonly Device[]>] {
  const [known, setKnown] = useState<readonly Device[]>([]);
  const deviceId = 'deviceId' in userDevice ? userDevice.deviceId : undefined;
  const fetchDevices = async () => {
    const found = group.groupMainMode ? await findAllSupportDevices(team._id, deviceId).catch(() => []) : [];
    setKnown(found);
    return found;
  };
  const knownInTime = () => new Promise<typeof known>(done => setTimeout(done, millisecondsToAnswer, known));
  // biome-ignore lint/correctness/useExhaustiveDependencies: after a hand-over the answer is another one.
  useEffect(() => void fetchDevices(), [team._id, userDevice.main]);
  return [known, () => Promise.race([fetchDevices(), knownInTime()])];
}

/** What the players need to come back, if they can. */
function wayBackText({ group, team, userDevice }: TeamPhone): string {
  if (group.groupIsInstant && !isMadeInAdvance(team)) return i18n.__('player_logout_confirm_text_instant');
  const isLeading = group.groupMainMode && userDevice.main;
  return i18n.__(isLeading ? 'player_logout_confirm_text_main' : 'player_logout_confirm_text');
}

/** The ways in which a phone leaves its team, or its lead: a team that has other phones never stays without one that leads. */
export function useLeaving(place: TeamPhone) {
  const { team, theme, userDevice } = place;
  const [isSwitching, setSwitching] = useState(false);
  const [devices, askForDevices] = useSupportDevices(place);
  const deviceId = 'deviceId' in userDevice ? userDevice.deviceId : undefined;

  const logOut = async () => {
    if (userDevice.main && (await askForDevices()).length > 0) {
      const goesOn = await ask({
        title: i18n.__('player_logout_main_confirm_caption'),
        text: i18n.__('player_logout_main_confirm_text'),
        confirm: i18n.__('player_logout_main_confirm_button'),
      });
      if (goesOn) setSwitching(true);
      return;
    }
    const isSure = await ask({
      title: i18n.__('player_logout_confirm_caption'),
      text: wayBackText(place),
      cancel: i18n.__('player_logout_confirm_cancel'),
      confirm: i18n.__('player_logout_confirm_button'),
    });
    if (!isSure) return;
    logoutDevice(team._id, deviceId).catch(error => console.warn(error));
    goTo('logout');
  };
  const handOver = () => askForDevices().then(() => setSwitching(true));

  const choice = isSwitching && (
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
