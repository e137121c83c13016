import { autorun } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useState } from 'react';
import { pageClient } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { hasRoleAnywhere } from '#platform/shared/users.ts';
import { setDefaultLanguage } from '#ui/interface-language.ts';
import { loadable } from '#ui/loadable.tsx';
import { redirectGroup } from '#ui/login-redirect.ts';
import { goTo } from '#ui/navigation.ts';
import { leaveArchivedGame } from '../login/left-game.tsx';
import { Loader } from '../ui/loader.tsx';
import { ThemeContext } from '../ui/theme.ts';
import { hasCodesToScan } from './open-things.ts';
import { PlayContext } from './play.ts';
import { PlayData } from './play-data.ts';
import { PlayScreen } from './play-screen.tsx';

const millisecondsToAskAgain = 10_000;

const OlderPlayScreen = loadable(() => import('../older/play-screen.tsx'), { waiting: Loader });

/** The frame of every play page: it brings the data of the game, and shows the page over the play screen. */
export const PlayContainer = observer(({ children }: { children: ReactNode }) => {
  const [play] = useState(() => new PlayData());
  const isReady = useSubscriptions(play.subscriptions);
  const isComplete = !!play.foundGroup && !!play.foundTeam;
  const isInVain = isReady && !isComplete;

  // The login has ended, or the team is gone: there is nothing to wait for here. A server that fails to say so is asked again.
  useEffect(() => {
    if (!isInVain) return;
    let pause: ReturnType<typeof setTimeout>;
    let isLeft = false;
    const leadOn = async () => {
      // Who plays along may have signed in on another page to lead the game: that login has no team.
      const leads = hasRoleAnywhere(pageClient().user, 'gameleader');
      if (play.foundGroup && !leads) await redirectGroup('new', play.foundGroup);
      else goTo('login');
      // A slow answer is waited for: a second one would lead away who has gone on after the first.
      if (!isLeft) pause = setTimeout(leadOn, millisecondsToAskAgain);
    };
    void leadOn();
    return () => {
      isLeft = true;
      clearTimeout(pause);
    };
  }, [isInVain, play]);

  useEffect(() => {
    return autorun(() => {
      const { foundGroup: group, foundTeam: team, device } = play;
      if (group?.archived) leaveArchivedGame();
      else if (group && team) void setDefaultLanguage(group, team, device);
    });
  }, [play]);

  const hasCodes = isReady && isComplete && hasCodesToScan(play.team);
  useEffect(() => {
    if (hasCodes) phone.scanner.prepare?.();
  }, [hasCodes]);

  if (!isReady || !isComplete) return <Loader />;
  const { theme, olderTheme } = play;
  return (
    <PlayContext value={play}>
      <ThemeContext value={theme}>
        {olderTheme ? (
          <OlderPlayScreen theme={olderTheme}>{children}</OlderPlayScreen>
        ) : (
          <PlayScreen>{children}</PlayScreen>
        )}
      </ThemeContext>
    </PlayContext>
  );
});
