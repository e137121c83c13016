/*
 * Shows the group's name as the lobby code, passes it with the game's name to `LobbyShare`, and
 * leaves the next step to the caller through `onContinue`.
 */
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import type { Group } from '#model/places/groups.ts';
import { anyText } from '#ui/own-text.ts';
import { AppStoreLink } from '../ui/app-store-link.tsx';
import { Button } from '../ui/button.tsx';
import { LobbyShare } from '../ui/lobby-share.tsx';
import { useTheme } from '../ui/theme.ts';

/** Invites friends into a visitors' game before it begins. */
export const Share = observer(({ group, onContinue }: { group: Group; onContinue(): void }) => {
  const { groupName, game } = group;
  // The empty list runs this once on mounting, so a scroll position left by an earlier page
  // doesn't carry over.
  useEffect(() => void window.scrollTo(0, 0), []);
  // `useTheme` is a hook called within the markup, so no early return or condition may come before
  // it.
  return (
    <div className="question share">
      <h1 style={themeProvider.heading(useTheme())}>{anyText(game.gameName)}</h1>
      <p>{i18n.__('new_player_onboarding_share_intro')}</p>
      <strong className="lobbyCode">{groupName}</strong>
      <p>{i18n.__('new_player_onboarding_share_action')}</p>
      <LobbyShare lobbyCode={groupName} name={game.gameName} />
      <AppStoreLink />
      <Button onClick={onContinue}>{i18n.__('continue')}</Button>
    </div>
  );
});
