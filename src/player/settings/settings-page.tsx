import './settings-page.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useState } from 'react';
import { openableAddress } from '#core/addresses.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { LinkEntry } from '#model/content/texts.ts';
import type {
  findAllSupportDevices as FindAllSupportDevices,
  logoutDevice as LogoutDevice,
  setDeviceLanguage as SetDeviceLanguage,
} from '#model/play/device-operations.ts';
import type { Device } from '#model/play/devices.ts';
import type { setTeamLanguage as SetTeamLanguage } from '#model/play/team-operations.ts';
import { clientState } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { remote } from '#platform/client/remote.ts';
import { MainSwitch } from '#ui/main-switch.tsx';
import { goTo } from '#ui/navigation.ts';
import { noVideo } from '../client-state.ts';
import { usePlay } from '../play/play.ts';
import { AppStoreLink } from '../ui/app-store-link.tsx';
import { Button } from '../ui/button.tsx';
import { ask } from '../ui/dialogs.tsx';
import { LanguagePicker } from '../ui/language-picker.tsx';
import { LobbyShare } from '../ui/lobby-share.tsx';
import { Page } from '../ui/page.tsx';
import { ErrorMessage } from '../ui/text-field.tsx';

const findAllSupportDevices = remote<typeof FindAllSupportDevices>('findAllSupportDevices');
const logoutDevice = remote<typeof LogoutDevice>('logoutDevice');
const setDeviceLanguage = remote<typeof SetDeviceLanguage>('setDeviceLanguage');
const setTeamLanguage = remote<typeof SetTeamLanguage>('setTeamLanguage');

const Detail = observer(({ label, children }: { label: string; children: ReactNode }) => {
  const { theme } = usePlay();
  return (
    <dl className="setting">
      <dt style={themeProvider.subtitle(theme)}>{label}</dt>
      <dd className="detail" style={themeProvider.inputField(theme)}>
        {children}
      </dd>
    </dl>
  );
});

/** The links that the game's author offers, in one language. */
const GameLinks = observer(({ links = [], language }: { links?: readonly LinkEntry[]; language: string }) =>
  links.map(({ key, url }) => {
    const text = key[language];
    const address = openableAddress(url[language]);
    if (!text || !address) return null;
    return (
      <Button key={`${text} ${address}`} icon="outside" onClick={() => phone.openOver(address)}>
        {text}
      </Button>
    );
  }),
);

/** An error and buttons for the preview, as this page doesn't always show any. */
const Examples = observer(() => (
  <>
    <ErrorMessage>{i18n.__('admin_theme_button_validation-error-text')}</ErrorMessage>
    <Button>{i18n.__('admin_theme_example_button_primary')}</Button>
    <Button kind="secondary">{i18n.__('admin_theme_example_button_secondary')}</Button>
    <Button kind="tertiary">{i18n.__('admin_theme_example_button_tertiary')}</Button>
  </>
));

/** Milliseconds to wait for the server after a tap, for example without a connection. */
const millisecondsToAnswer = 3000;

/**
 * The phones to which this one may hand the lead: only the main device has some. Others join at any time, so a choice
 * that depends on them asks again.
 */
function useSupportDevices(): readonly [known: readonly Device[], askAgain: () => Promise<readonly Device[]>] {
  const { group, team, userDevice } = usePlay();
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

interface SettingsProps {
  /** This is the preview of a theme: with examples, and without ways to other pages. */
  demo?: boolean;
  /** Follows the page's links for the preview, by the name of a page. */
  clickHandler?(page: string): void;
}

/** The settings of players, and the ways out of the game. */
export const Settings = observer(({ demo = false, clickHandler }: SettingsProps) => {
  const { group, team, theme, userDevice } = usePlay();
  const [mainSwitch, setMainSwitch] = useState(false);
  const [devices, askForDevices] = useSupportDevices();
  const language = i18n.getLanguage() ?? '';
  const { game, groupIsInstant, groupLanguages, groupMainMode, groupMakeTeamsMode, groupName, lobbyGroup } = group;
  const { currentMain } = team;
  const device = 'deviceId' in userDevice ? userDevice : undefined;

  const setLang = async (code: string) => {
    const { main } = userDevice;
    try {
      if (main) await setTeamLanguage(team._id, code);
      // A language of the phone's own counts before its team's, also where that phone leads the team.
      if (device && (!main || device.deviceLanguage)) await setDeviceLanguage(device.deviceId, code);
    } catch (error) {
      // A language that the server doesn't keep would be gone with the next change of the team.
      return console.warn(error);
    }
    i18n.setLanguage(code);
  };

  const onLogout = async () => {
    if (userDevice.main && (await askForDevices()).length > 0) {
      const goesOn = await ask({
        title: i18n.__('player_logout_main_confirm_caption'),
        text: i18n.__('player_logout_main_confirm_text'),
        confirm: i18n.__('player_logout_main_confirm_button'),
      });
      if (goesOn) setMainSwitch(true);
      return;
    }
    const isLeading = groupMainMode && userDevice.main;
    const isSure = await ask({
      title: i18n.__('player_logout_confirm_caption'),
      text: i18n.__(isLeading ? 'player_logout_confirm_text_main' : 'player_logout_confirm_text'),
      cancel: i18n.__('player_logout_confirm_cancel'),
      confirm: i18n.__('player_logout_confirm_button'),
    });
    if (!isSure) return;
    logoutDevice(team._id, device?.deviceId).catch(error => console.warn(error));
    goTo('logout');
  };

  const playsAlone = groupMakeTeamsMode !== 'teams' && !groupMainMode;
  const elsewhere =
    groupMakeTeamsMode === 'individual' ? 'player_menu_restart_linktext' : 'player_menu_teamselection_linktext';
  return (
    <Page title={i18n.__('player_page_settings_caption')} onBack={clickHandler && (() => clickHandler('main'))}>
      {lobbyGroup && <Detail label={fixed.gameCode}>{groupName}</Detail>}
      {lobbyGroup && !demo && (
        <>
          <LobbyShare lobbyCode={groupName} name={game.gameName} />
          <AppStoreLink />
        </>
      )}
      {!groupIsInstant && (
        <Detail label={i18n.__(playsAlone ? 'teamcreate_individual_name' : 'teamcreate_teamname_caption')}>
          {team.teamName}
        </Detail>
      )}
      {groupMainMode && currentMain && (
        <Detail label={i18n.__('player_settings_current_main')}>
          <span>
            {(currentMain.playerName || i18n.__('player_settings_none')) +
              (userDevice.main ? ` (${i18n.__('player_settings_you')})` : '')}
          </span>
          <small>{currentMain.deviceName}</small>
        </Detail>
      )}
      {groupMainMode && currentMain && userDevice.main && (
        <Button kind="secondary" icon="switch" onClick={() => askForDevices().then(() => setMainSwitch(true))}>
          {i18n.__('player_settings_switch_main')}
        </Button>
      )}
      {device && !device.main && (
        <Detail label={i18n.__('teamcreate_individual_name')}>
          <span>{device.playerName}</span>
          <small>{device.deviceName}</small>
        </Detail>
      )}
      <Detail label={i18n.__('player_settings_language')}>
        <LanguagePicker languages={groupLanguages ?? []} selected={[language]} onChange={setLang} />
      </Detail>
      {!demo && (
        <label className="setting toggle">
          <input
            type="checkbox"
            checked={clientState.get(noVideo) ?? false}
            onChange={({ currentTarget }) => clientState.set(noVideo, currentTarget.checked)}
          />
          <span>{i18n.__('player_settings_photos_for_videos')}</span>
        </label>
      )}
      <GameLinks links={game.gameLinks} language={language} />
      {demo && <Examples />}
      {!groupIsInstant && !demo && (
        <Button icon="people" onClick={() => goTo('onboarding_new')}>
          {i18n.__(elsewhere)}
        </Button>
      )}
      <Button kind="tertiary" icon="leave" onClick={clickHandler ? undefined : onLogout}>
        {i18n.__('player_menu_logout_linktext')}
      </Button>
      {mainSwitch && (
        <MainSwitch
          teamId={team._id}
          devices={devices}
          mainId={device?.deviceId}
          theme={theme}
          close={() => setMainSwitch(false)}
          ask={ask}
        />
      )}
    </Page>
  );
});

export default Settings;
