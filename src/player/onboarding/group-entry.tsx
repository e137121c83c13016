import { published } from '#model/published.ts';
import './group-entry.css';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect } from 'react';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { Group } from '#model/places/groups.ts';
import { pageClient } from '#platform/client/page.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { ownGroup } from '#ui/current-theme.ts';
import { retrieveCorrectLogoUrl } from '#ui/icons.ts';
import { setDefaultLanguage } from '#ui/interface-language.ts';
import { loadRenderer } from '#ui/map/load-renderer.ts';
import { goTo } from '#ui/navigation.ts';
import { gameTheme } from '../game-theme.ts';
import { leaveArchivedGame } from '../login/left-game.tsx';
import { Loader } from '../ui/loader.tsx';
import { ThemeContext } from '../ui/theme.ts';
import { loadFonts } from '../ui/web-fonts.ts';

interface GroupEntryProps {
  children(group: Group, logoUrls: readonly string[]): ReactNode;
}

/** The pages between a group's login and its game: they show when the group is here, in the look of the game. */
export const GroupEntry = observer(({ children }: GroupEntryProps) => {
  const isReady = useSubscriptions([
    published.Groups(),
    published.TeamsList({ which: true }),
    published.Icons(),
    published.Themes(),
  ]);
  const group = ownGroup();
  const theme = isReady && group ? gameTheme(group) : undefined;
  const isSignedOut = isReady && !pageClient().userId;

  useEffect(() => {
    if (isSignedOut) goTo('login');
    else if (group?.archived) leaveArchivedGame();
    else if (group) void setDefaultLanguage(group);
  }, [isSignedOut, group]);
  const hasMap = group && !group.game.genericProperties.gameTypeNoGps;
  useEffect(() => {
    if (!hasMap) return;
    // The map loads while the players name their team, but after the pictures of this page.
    const begin = setTimeout(() => loadRenderer({ ahead: true }), 1000);
    return () => clearTimeout(begin);
  }, [hasMap]);
  const { headerFont, textFont } = theme ?? {};
  useEffect(() => void loadFonts({ headerFont, textFont }), [headerFont, textFont]);

  if (!group || !theme) return <Loader />;
  return (
    <ThemeContext value={theme}>
      <main className="groupEntry" style={themeProvider.background(theme)}>
        {children(group, [retrieveCorrectLogoUrl(group)].flat().filter(Boolean))}
      </main>
    </ThemeContext>
  );
});
