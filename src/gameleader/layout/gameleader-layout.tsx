import './gameleader-layout.css';
import { Alert } from '@mantine/core';
import ArrowLeft from 'lucide-react/icons/arrow-left';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useState } from 'react';
import { applyText, inColours } from '#core/colour-classes.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { pageClient } from '#platform/client/page.ts';
import { hasRoleFor } from '#platform/shared/users.ts';
import { AccessDenied } from '#ui/access-denied.tsx';
import { sendWaitingMessages } from '#ui/chat/waiting-messages.ts';
import { connectionError } from '#ui/connection-error.tsx';
import { currentPage, pathTo } from '#ui/navigation.ts';
import { UnseenHeading } from '#ui/unseen-heading.tsx';
import { keepUnsentWords, sendWaitingVerdicts } from '../checks/verdicts.ts';
import { Console, ConsoleContext } from '../console.ts';
import { sendWaitingToTeams } from '../messages/send-to-teams.ts';
import { sendWaitingFirings } from '../triggers/fire.ts';
import { ConsoleMenu, ThingsWaiting } from './console-menu.tsx';
import { consolePages } from './console-pages.ts';
import { speakGroupLanguage } from './follow-group.ts';
import { GameOver, isOver, rememberOwn } from './game-over.tsx';
import { UploadBanner } from './upload-banner.tsx';

const Bar = observer(({ console }: { console: Console }) => {
  const { name, params } = currentPage();
  const back = params.backRoute as 'gameleaderChecks' | undefined;
  const page = consolePages.find(({ route }) => route === name || route === back);
  const title = page && i18n.__(page.caption);
  // A game leader who writes or judges has to see for which team.
  const team = console.teams.find(({ _id }) => _id === params._team);
  return (
    <header className={`console-bar ${inColours(console.theme, 'topBar', 'textTopBar')}`}>
      {back && (
        <div className="backbutton">
          <a className="back" href={pathTo(back, { _id: console.groupId })} aria-label={i18n.__('back_linktext')}>
            <ArrowLeft size={26} aria-hidden />
          </a>
        </div>
      )}
      {back || page?.untitled ? <UnseenHeading>{title}</UnseenHeading> : <h1>{title}</h1>}
      <span>{team?.teamName ?? console.foundGroup?.groupName}</span>
    </header>
  );
});

/** The frame of one group's pages: its name, its menu, and the upload on its way. */
const GroupFrame = observer(({ groupId, children }: { groupId: string; children: ReactNode }) => {
  const [console] = useState(() => new Console(groupId));
  useEffect(() => {
    rememberOwn(console.groupId);
    sendWaitingMessages();
    sendWaitingToTeams();
    sendWaitingFirings();
    sendWaitingVerdicts();
    const stops = [speakGroupLanguage(console), keepUnsentWords(() => console.openValidations)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [console]);
  const ground = currentPage().name === 'gameleaderDashboard' ? 'white' : console.theme.background;
  return (
    <ConsoleContext value={console}>
      <div className={connectionError() ? 'console blurred' : 'console'}>
        <Bar console={console} />
        <main className={`${ground} ${applyText(console.theme.text)}`}>
          <UploadBanner console={console} />
          {console.foundGroup?.archived && (
            <Alert color="yellow" radius={0} flex="none" role="status">
              {i18n.__('gameleader_group_over')}
            </Alert>
          )}
          {children}
        </main>
        <ConsoleMenu console={console} />
        <ThingsWaiting console={console} />
      </div>
    </ConsoleContext>
  );
});

/** The frame of the console. The list of groups stands in it alone, as it belongs to none. */
export const GameleaderLayout = observer(({ children }: { children: ReactNode }) => {
  const { _id: groupId } = currentPage().params;
  if (isOver(groupId)) return <GameOver />;
  if (!hasRoleFor(pageClient().user, 'gameleader', groupId)) return <AccessDenied />;
  if (!groupId) return children;
  return (
    // A choice for one group doesn't last when the browser's history leads to another.
    <GroupFrame key={groupId} groupId={groupId}>
      {children}
    </GroupFrame>
  );
});
