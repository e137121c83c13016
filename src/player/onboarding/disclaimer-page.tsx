import './disclaimer-page.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { Group } from '#model/places/groups.ts';
import { isMadeInAdvance, Teams } from '#model/play/teams.ts';
import { clientState } from '#platform/client/page.ts';
import { randomId } from '#platform/shared/ids.ts';
import { accessTeam, activeTeam, disclaimerAccepted } from '#ui/client-state.ts';
import { Icon } from '#ui/icon.tsx';
import { goTo } from '#ui/navigation.ts';
import { anyText } from '#ui/own-text.ts';
import { Button } from '../ui/button.tsx';
import { LanguagePicker } from '../ui/language-picker.tsx';
import { Logout } from '../ui/logout.tsx';
import { Snow } from '../ui/snow.tsx';
import { useTheme } from '../ui/theme.ts';
import { Trail } from '../ui/trail.tsx';
import { EntryLogo } from './entry-logo.tsx';
import { GroupEntry } from './group-entry.tsx';
import { madeEarlier, makeTeam, tellFailure } from './new-teams.ts';

const randomPIN = () =>
  String(crypto.getRandomValues(new Uint32Array(1))[0])
    .padStart(4, '0')
    .slice(-4);

/** The team of a single player: in groups that ask nothing each phone plays at once. */
const playerAlone = () => ({
  teamName: randomId(),
  teamPlayerCount: 1,
  teamPIN: randomPIN(),
  consentGiven: true,
  fields: [] as [],
});

const Disclaimer = observer(({ group, logoUrls }: { group: Group; logoUrls: readonly string[] }) => {
  const theme = useTheme();
  const language = i18n.getLanguage() ?? '';
  const [processing, setProcessing] = useState(false);
  const { gameName, genericProperties } = group.game;

  const playIn = async (newTeam: Promise<string>) => {
    setProcessing(true);
    try {
      clientState.set(activeTeam, await newTeam);
      goTo('play.home_new', { _id: group._id });
    } catch (failure) {
      tellFailure(failure);
    }
    setProcessing(false);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: a page that was loaded anew goes on once.
  useEffect(() => {
    const team = group.groupIsInstant && madeEarlier(group);
    if (team) void playIn(team);
  }, []);

  const acceptDisclaimer = () => {
    const isSentToTeam = !!clientState.get(accessTeam);
    // Another tab of this phone may have begun meanwhile: a second player would be one too many. A tab that has slept
    // hasn't heard of that team yet.
    const before = clientState.get(activeTeam);
    clientState.follow(activeTeam);
    const active = clientState.get(activeTeam);
    const teams = Teams.live.find({ groupId: group._id });
    const plays = !!active && (active !== before || teams.some(({ _id }) => _id === active));
    if (plays && !isSentToTeam) return goTo('play.home_new', { _id: group._id });
    // A closed group takes nobody who starts alone, but the players of teams that were made for them.
    const isForTeams = !!group.locked && teams.some(isMadeInAdvance);
    if (!group.groupIsInstant || isSentToTeam || isForTeams) {
      clientState.set(disclaimerAccepted, true);
      return goTo('onboarding_new');
    }
    void playIn(makeTeam(group, playerAlone()));
  };

  return (
    <div className={`disclaimer ${genericProperties.gameTypeNoGps ? 'noGps' : ''}`}>
      <Trail />
      <Snow group={group} hasCard />
      <Logout group={group} style={themeProvider.generalText(theme)} />
      <EntryLogo urls={logoUrls} />
      <h1 style={themeProvider.heading(theme)}>{anyText(gameName)}</h1>
      {!genericProperties.gameTypeNoGps && (
        <section className="safety">
          <span style={themeProvider.compassArrow(theme)}>
            <Icon name="alert" size={44} />
          </span>
          <h2 style={themeProvider.heading(theme)}>{i18n.__('disclaimer_title')}</h2>
          <p style={themeProvider.subtitle(theme)}>{i18n.__('disclaimer_text')}</p>
        </section>
      )}
      <section className={`actionBox ${group.groupIsInstant ? 'instant' : ''}`}>
        <p>{`${i18n.__('player_settings_language')}: ${i18n.__('language')}`}</p>
        <LanguagePicker languages={group.groupLanguages} selected={[language]} onChange={i18n.setLanguage} />
        <Button disabled={processing} onClick={acceptDisclaimer}>
          {i18n.__('continue')}
        </Button>
      </section>
    </div>
  );
});

/** The page on which players agree to the terms and choose their language before they play. */
export default () => <GroupEntry>{(group, logoUrls) => <Disclaimer group={group} logoUrls={logoUrls} />}</GroupEntry>;
