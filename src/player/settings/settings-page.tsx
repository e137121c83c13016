/*
 * Shows players their game code, names, language and ways out, each part depending on the group's
 * mode, the phone's role or the preview. The data comes from usePlay: the group's settings decide
 * which details appear, and userDevice decides whether the phone's own name or the button for
 * handing over is among them. A picked language goes to the server first and reaches i18n once
 * that has worked. Rendering reads the language back from i18n, to mark it in the picker and to
 * choose the texts and addresses of the author's links.
 */
import './settings-page.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { openableAddress } from '#core/addresses.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { LinkEntry } from '#model/content/texts.ts';
import type { setDeviceLanguage as SetDeviceLanguage } from '#model/play/device-operations.ts';
import type { setTeamLanguage as SetTeamLanguage } from '#model/play/team-operations.ts';
import { clientState } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { remote } from '#platform/client/remote.ts';
import { goTo } from '#ui/navigation.ts';
import { noVideo } from '../client-state.ts';
import { usePlay } from '../play/play.ts';
import { AppStoreLink } from '../ui/app-store-link.tsx';
import { Button } from '../ui/button.tsx';
import { LanguagePicker } from '../ui/language-picker.tsx';
import { useLeaving } from '../ui/leaving.tsx';
import { LobbyShare } from '../ui/lobby-share.tsx';
import { Page } from '../ui/page.tsx';
import { ErrorMessage } from '../ui/text-field.tsx';

/**
 * The operation is imported as a type alone, which is gone at run time: it gives the call its
 * signature, while the string names what is called.
 */
const setDeviceLanguage = remote<typeof SetDeviceLanguage>('setDeviceLanguage');
const setTeamLanguage = remote<typeof SetTeamLanguage>('setTeamLanguage');

/**
 * One label with its value, in the colours of the theme. It takes the theme from usePlay itself,
 * so it has to be rendered where usePlay works.
 */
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
    // A link needs both a text and an openable address in the current language. With just one of
    // them it is left out, without falling back to another language.
    if (!text || !address) return null;
    // Text and address form the key together, so two links may share either one and still be told
    // apart.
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

/**
 * The two props act separately: demo decides which parts are shown, while clickHandler changes
 * what the Back and log-out buttons do.
 */
interface SettingsProps {
  /** This is the preview of a theme: with examples, and without ways to other pages. */
  demo?: boolean;
  /** Follows the page's links for the preview, by the name of a page. */
  clickHandler?(page: string): void;
}

/** The settings of players, and the ways out of the game. */
export const Settings = observer(({ demo = false, clickHandler }: SettingsProps) => {
  const play = usePlay();
  const { group, team, userDevice } = play;
  // The choice has to stay in the page's output below, as that is where useLeaving gets its own
  // element shown.
  const { logOut, handOver, choice } = useLeaving(play);
  const language = i18n.getLanguage() ?? '';
  const { game, groupIsInstant, groupLanguages, groupMainMode, groupMakeTeamsMode, groupName, lobbyGroup } = group;
  const { currentMain } = team;
  // Not every userDevice has a deviceId. Without one there is no phone name to show and no
  // language to store for the phone.
  const device = 'deviceId' in userDevice ? userDevice : undefined;

  // Stores the language by role: a phone that doesn't lead stores its own, a leading one the
  // team's, and a leading one that already has its own language stores both, the team's first.
  const setLang = async (code: string) => {
    // Read once before the first await, so both decisions below rest on the same role even if the
    // lead changes while the server answers.
    const { main } = userDevice;
    try {
      if (main) await setTeamLanguage(team._id, code);
      // A language of the phone's own counts before its team's, also where that phone leads the team.
      if (device && (!main || device.deviceLanguage)) await setDeviceLanguage(device.deviceId, code);
    } catch (error) {
      // A language that the server doesn't keep would be gone with the next change of the team.
      return console.warn(error);
    }
    // Reached only when no call has failed, since the catch returns. A phone that has neither the
    // lead nor a deviceId stores nothing and still gets the new language here.
    i18n.setLanguage(code);
  };

  // Chooses the label over the team's name. With 'individual' and no main mode it is the caption
  // for a single player; with 'teams', or with a main mode, it is the one for a team.
  const playsAlone = groupMakeTeamsMode !== 'teams' && !groupMainMode;
  // Only the wording depends on the mode: the button leads to 'onboarding_new' either way.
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
        <Button kind="secondary" icon="switch" onClick={handOver}>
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
      <Button kind="tertiary" icon="leave" onClick={clickHandler ? undefined : logOut}>
        {i18n.__('player_menu_logout_linktext')}
      </Button>
      {choice}
    </Page>
  );
});

/**
 * The same component as the named export, for places that import the default.
 */
export default Settings;
