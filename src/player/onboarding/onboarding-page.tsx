import './onboarding-page.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';
import { getSendEndEmailText } from '#core/end-email-text.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { withoutMarks } from '#core/inline-marks.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { Group } from '#model/places/groups.ts';
import { clientState } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { accessCode, accessTeam } from '#ui/client-state.ts';
import { focusHeading } from '#ui/focus-heading.ts';
import { FadeIn } from '../ui/fade-in.tsx';
import { LanguagePicker } from '../ui/language-picker.tsx';
import { Loader } from '../ui/loader.tsx';
import { Logout } from '../ui/logout.tsx';
import { SignButton } from '../ui/sign-button.tsx';
import { useTheme } from '../ui/theme.ts';
import { Trail } from '../ui/trail.tsx';
import { useWording } from '../ui/wording.ts';
import { Email, Phone } from './contact-pages.tsx';
import { EntryLogo } from './entry-logo.tsx';
import { GroupEntry } from './group-entry.tsx';
import { Intro } from './intro.tsx';
import { NameQuestion } from './name-question.tsx';
import { PincodeNew, PlayerCount, TeamName } from './new-team-pages.tsx';
import { type Onboarding, onboardingIn } from './onboarding.ts';
import { PincodeCheck } from './pincode-check.tsx';
import { Share } from './share.tsx';
import { Summary } from './summary.tsx';
import { TeamSelect } from './team-select.tsx';

/** The use of a team's e-mail address, when the game sends something at its end. */
function endGameText({ game }: Group): string | undefined {
  const { genericProperties } = game;
  if (!genericProperties.gameTypeSendEndEmail) return undefined;
  return (
    genericProperties.gameTypeSendScoresOnboardingText?.[i18n.getLanguage() ?? ''] ||
    getSendEndEmailText('endgame_onboarding_email_info', genericProperties)
  );
}

const Device = observer(({ onboarding }: { onboarding: Onboarding }) => {
  const word = useWording();
  return (
    <NameQuestion
      question={word('new_player_onboarding_new_full_name')}
      given={onboarding.deviceInfo.playerName}
      autoComplete="name"
      confirm={name => word('new_player_onboarding_new_individual_button_text', { name })}
      onName={onboarding.setDeviceInfo}
    />
  );
});

/** The question at which the players are. */
const Page = observer(({ onboarding }: { onboarding: Onboarding }) => {
  const { group, teams, openTeams, newTeam, existingTeam, deviceInfo, groupFull } = onboarding;
  const { setPagesNew, setPagesExisting, fill, setField } = onboarding;
  const individual = group.groupMakeTeamsMode === 'individual';
  const mainMode = !!group.groupMainMode;
  const otherwise = onboarding.takesTeams ? setPagesNew : undefined;

  switch (onboarding.pageName) {
    case 'intro':
      return (
        <Intro
          group={group}
          individual={individual}
          teamCount={teams.length}
          groupFull={groupFull}
          newTeam={setPagesNew}
          existingTeam={openTeams.length ? () => setPagesExisting() : undefined}
        />
      );
    case 'name':
      return <TeamName individual={individual} team={newTeam} setName={teamName => fill({ teamName })} />;
    case 'device-info':
      return <Device onboarding={onboarding} />;
    case 'count':
      return <PlayerCount team={newTeam} setPlayerCount={teamPlayerCount => fill({ teamPlayerCount })} />;
    case 'email':
      return (
        <Email
          individual={individual}
          team={newTeam}
          showEndGameText={withoutMarks(endGameText(group))}
          setEmail={address => setField('email', address)}
        />
      );
    case 'phone':
      return <Phone individual={individual} team={newTeam} setPhone={number => setField('phone', number)} />;
    case 'pincode':
      return <PincodeNew individual={individual} team={newTeam} setPincode={teamPIN => fill({ teamPIN })} />;
    case 'summary':
      return (
        <Summary
          individual={individual}
          deviceInfo={deviceInfo}
          mainMode={mainMode}
          team={newTeam}
          disabled={onboarding.processing}
          groupFull={groupFull}
          createTeam={onboarding.createTeam}
          goTo={onboarding.goToPage}
        />
      );
    case 'select':
      return (
        <TeamSelect
          individual={individual}
          teams={openTeams}
          setTeam={onboarding.setExistingTeam}
          newTeam={otherwise}
        />
      );
    case 'login':
      return (
        existingTeam && (
          <PincodeCheck
            individual={individual}
            deviceInfo={deviceInfo}
            mainMode={mainMode}
            team={existingTeam}
            accessCode={onboarding.accessCode}
            groupId={group._id}
            newTeam={otherwise}
            onJoin={onboarding.join}
          />
        )
      );
    case 'share':
      return <Share group={group} onContinue={onboarding.play} />;
    default:
      return null;
  }
});

interface FrameProps {
  group: Group;
  logoUrls: readonly string[];
}

const Frame = observer(({ group, logoUrls }: FrameProps) => {
  const theme = useTheme();
  const [onboarding] = useState(() => onboardingIn(group));
  const { pages, currentPage, pageName, processing } = onboarding;
  const language = i18n.getLanguage() ?? '';

  // A player who came with the code of a team has chosen already.
  const [givenTeam, givenCode] = [clientState.get(accessTeam), clientState.get(accessCode)];
  useEffect(() => {
    if (givenTeam && givenCode && onboarding.pages.length === 1) onboarding.setPagesExisting(givenTeam, givenCode);
  }, [givenTeam, givenCode, onboarding]);

  const isFirst = currentPage === 0;
  // A player who came from a game to look at the other teams goes back to it.
  const goBack = isFirst ? onboarding.hasGame && onboarding.play : onboarding.previousPage;
  useEffect(() => {
    return isFirst ? undefined : phone.onBack(onboarding.previousPage);
  }, [isFirst, onboarding]);

  const page = useRef<HTMLDivElement>(null);
  const announced = useRef(pageName);
  useEffect(() => {
    if (announced.current === pageName) return;
    announced.current = pageName;
    const heading = page.current?.querySelector('h1');
    // Most questions give the focus to their field.
    if (heading && !page.current?.contains(document.activeElement)) focusHeading(heading);
  }, [pageName]);

  return (
    <div className={`onboarding ${isFirst ? 'first' : ''}`}>
      <Trail walked={currentPage / pages.length} />
      {group.lobbyGroup && (
        <p className="lobbyHeader" style={themeProvider.generalText(theme)}>
          {fixed.gameCode}: {group.groupName}
        </p>
      )}
      <header>
        {goBack && (
          <SignButton
            icon="back"
            label={i18n.__('back_linktext')}
            size={28}
            className="backButton"
            style={themeProvider.backButton(theme)}
            onClick={goBack}
          />
        )}
        <LanguagePicker languages={group.groupLanguages} selected={[language]} onChange={i18n.setLanguage} />
        <Logout group={group} style={themeProvider.generalText(theme)} />
      </header>
      <EntryLogo urls={logoUrls} />
      <FadeIn key={pageName} ref={page} className="page">
        <Page onboarding={onboarding} />
      </FadeIn>
      {processing && <Loader />}
    </div>
  );
});

/** Brings a phone with a group's login into a team. */
export default () => <GroupEntry>{(group, logoUrls) => <Frame group={group} logoUrls={logoUrls} />}</GroupEntry>;
