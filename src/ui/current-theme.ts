import { applyStroke } from '#core/colour-classes.ts';
import { fallbackTheme, type Theme, Themes } from '#model/office/themes.ts';
import { type Group, Groups } from '#model/places/groups.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { hasRole, hasRoleAnywhere } from '#platform/shared/users.ts';
import { dataLoaded } from './client-state.ts';
import { currentPage } from './navigation.ts';

/** The group whose login the players' phones use. */
export function ownGroup(): Group | undefined {
  const { user } = pageClient();
  return hasRole(user, 'group') && user?.username ? Groups.live.findOne({ groupName: user.username }) : undefined;
}

function themeOf(group: Group | undefined): Theme | undefined {
  const themeId = group?.game?.genericProperties?.gameTypeTheme;
  // A theme that is still on its way is waited for: the screen would change its colours under the reader's eyes.
  return (
    (themeId && Themes.live.findOne(themeId)) || (themeId && !clientState.get(dataLoaded) ? undefined : fallbackTheme())
  );
}

/** The look of the group that is led or played here; everybody else sees the fallback theme. */
export function theme(): Theme | undefined {
  const leads = hasRoleAnywhere(pageClient().user, 'gameleader');
  return themeOf(leads ? Groups.live.findOne(currentPage().params._id) : ownGroup());
}

/** The look of the player's own group, and the fallback theme for everybody else, game leaders included. */
export const playerTheme = (): Theme | undefined => themeOf(ownGroup());

/** The colour of the spinner while a game leader's file or message is on its way. */
export const processingLoadColor = (): string => applyStroke(theme()?.buttonPrimary);
