import { compareStructural, reaction } from 'mobx';
import { setPlayerLanguages } from '#core/globals.ts';
import type { getSettingsForUserGroup } from '#model/office/settings-operations.ts';
import type { gameCount as countLocations } from '#model/places/location-operations.ts';
import type { Client } from '#platform/client/client.ts';
import { remote } from '#platform/client/remote.ts';
import { hasRole } from '#platform/shared/users.ts';
import { featureFlags, gameCount, groupsLimit, selectedAdminGroup, userSettings } from '#ui/client-state.ts';
import { redirectLoggedInUser } from '#ui/login-redirect.ts';
import { currentPage } from '#ui/navigation.ts';

/** A link with a code leads into its game, not into the one that this phone plays still: the login page sees to that. */
function isOpenedWithCode(): boolean {
  const { name, query } = currentPage();
  return name === 'login' && !!(query.qac || query.lobby);
}

/** Runs after each login, also one that a new page resumes. */
export function followLogins(client: Client): void {
  let settingsOf: string | null = null;
  /** The page began with the login of an earlier one. */
  let isResumed = client.userId !== null;

  const forgetCustomer = () => {
    settingsOf = null;
    setPlayerLanguages();
    client.state.set(userSettings, undefined);
    client.state.set(featureFlags, undefined);
    client.state.set(selectedAdminGroup, undefined);
    client.state.set(groupsLimit, undefined);
  };

  const fetchSettings = async () => {
    const { userId, user } = client;
    if (userId !== settingsOf) forgetCustomer();
    settingsOf = userId;
    const settings = await remote<typeof getSettingsForUserGroup>('getSettingsForUserGroup', { client })(user?.group);
    const languages = settings?.public?.available_languages;
    if (settingsOf !== userId || !languages?.length) return;
    setPlayerLanguages(languages);
    client.state.set(userSettings, settings?.public);
  };

  const keepCount = async () => {
    const { userId, user } = client;
    // A login that began with the version before keeps a count that tells less.
    if (!hasRole(user, 'admin', 'root') || client.state.get(gameCount)?.hasUntyped !== undefined) return;
    const count = await remote<typeof countLocations>('gameCount', { client })();
    if (client.userId === userId) client.state.set(gameCount, count);
  };

  const inTheBackground = (work: () => Promise<void>) => work().catch(error => console.warn(error));
  client.onLogout(forgetCustomer);
  // Whoever waits at the door goes on when the staff give the role back.
  reaction(
    () => ({ userId: client.userId, roles: client.user?.roles }),
    (now, before) => {
      const isGiven = now.userId === before.userId && !!before.roles && !!now.roles?.length;
      if (isGiven && !isOpenedWithCode()) void redirectLoggedInUser('new');
    },
    { equals: compareStructural },
  );
  client.onLogin(() => {
    void inTheBackground(keepCount);
    if (!isOpenedWithCode()) void redirectLoggedInUser('new', { isResumed });
    isResumed = false;
    void inTheBackground(fetchSettings);
  });
}
