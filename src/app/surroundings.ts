/*
 * Hands one object to provideSurroundings, through which other code reaches client state,
 * navigation, live records and server operations. Values that change are getters, so each access
 * reads the present one, while the remote operations are bound to the given client. The theme
 * subscription is shared by all callers within one binding.
 */
import { when } from 'mobx';
import { GameTypes } from '#model/content/game-types.ts';
import type { checkIconAlreadyPresent, insertIcon } from '#model/office/icon-operations.ts';
import { Icons } from '#model/office/icons.ts';
import type { getPublicSettingsKey } from '#model/office/settings-operations.ts';
import type { getTheme } from '#model/office/theme-operations.ts';
import { Themes } from '#model/office/themes.ts';
import { TrovelRoot } from '#model/partitions.ts';
import type { getGroupForHost, getGroupForUser, getUserRoles } from '#model/places/own-group.ts';
import type { validateActiveTeam } from '#model/play/team-operations.ts';
import { Teams } from '#model/play/teams.ts';
import type { Client } from '#platform/client/client.ts';
import { pageRouter } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import type { Subscription } from '#platform/client/subscriptions.ts';
import { activeTeam, disclaimerAccepted } from '#ui/client-state.ts';
import { showNotice } from '#ui/notices.ts';
import { provideSurroundings, type Surroundings } from '#ui/surroundings.ts';

/** Gives the utility objects the running client, its replica and its operations. */
export function bindSurroundings(client: Client): void {
  const operations: Surroundings['operations'] = {
    // The answer comes in two forms, a plain list of roles or an object. A list such as ['a']
    // becomes { roles: ['a'], isScoped: false }, so that callers meet one shape.
    async getUserRoles() {
      const answer = await remote<typeof getUserRoles>('getUserRoles', { client })(true);
      return Array.isArray(answer) ? { roles: answer, isScoped: false } : answer;
    },
    getGroupForUser: remote<typeof getGroupForUser>('getGroupForUser', { client }),
    getGroupForHost: remote<typeof getGroupForHost>('getGroupForHost', { client }),
    getTheme: remote<typeof getTheme>('getTheme', { client }),
    validateActiveTeam: remote<typeof validateActiveTeam>('validateActiveTeam', { client }),
    getPublicSettingsKey: remote<typeof getPublicSettingsKey>('getPublicSettingsKey', { client }),
    checkIconAlreadyPresent: remote<typeof checkIconAlreadyPresent>('checkIconAlreadyPresent', { client }),
  };

  // Held outside themesLoaded, so that a second call waits for the same subscription instead of
  // opening another.
  let themes: Subscription | undefined;
  const replica: Surroundings['replica'] = {
    team: id => Teams.live.findOne(id),
    icon: id => Icons.live.findOne(id),
    themes: () => Themes.live.find({}, { sort: { createdAt: 1 } }),
    gameTypes: () => GameTypes.live.find(),
    async themesLoaded() {
      // Kept from now on: the fallback theme dresses later screens too.
      themes ??= client.subscribe('Themes', null, null);
      // `ready` is read inside the condition, where MobX can track it; a value read beforehand
      // would never change.
      await when(() => themes?.ready ?? true);
    },
  };

  provideSurroundings({
    get settings() {
      return client.settings;
    },
    // An empty route name counts as no page.
    get page() {
      return pageRouter().current.name || undefined;
    },
    go: (page, parameters) => pageRouter().navigate(page, parameters),
    notify: showNotice,
    // Undefined both without a user record and for a user in TrovelRoot, so callers can't tell
    // these two apart by it.
    get partition() {
      const partition = client.user?.group;
      return partition === TrovelRoot ? undefined : partition;
    },
    get adminLanguage() {
      return client.user?.adminLanguage;
    },
    get activeTeam() {
      return client.state.get(activeTeam);
    },
    set activeTeam(teamId) {
      client.state.set(activeTeam, teamId);
    },
    // Unset counts as not accepted.
    get disclaimerAccepted() {
      return client.state.get(disclaimerAccepted) ?? false;
    },
    replica,
    operations,
    // The upload module is imported only when an upload is asked for.
    uploadIcon: async (file, context) => (await import('#ui/file-uploads.ts')).FileUploads.uploadIcon(file, context),
    insertIcon: remote<typeof insertIcon>('insertIcon', { client }),
  });
}
