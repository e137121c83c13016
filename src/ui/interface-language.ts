import { reaction } from 'mobx';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { type LanguageWishes, playerLanguage } from '#core/languages.ts';
import type { setAdminLanguage as SetAdminLanguage } from '#model/office/account-operations.ts';
import { isHeldUp } from '#model/office/account-status.ts';
import { Teams } from '#model/play/teams.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { activeTeam } from './client-state.ts';
import { getGroupForUser, getUserRoles } from './signed-in.ts';

const setAdminLanguage = remote<typeof SetAdminLanguage>('setAdminLanguage');

function choose(language: string | undefined): void {
  const chosen = language || pageClient().settings.DEFAULT_LANG;
  if (chosen) i18n.setLanguage(chosen);
}

/** The back office has fewer languages than players read: it keeps to them, whatever browser and deployment prefer. */
export function chooseOfficeLanguage(): void {
  const offered = globals.AVAILABLE_LANGUAGES_ADMIN;
  const wishes = [i18n.getLanguage(), pageClient().settings.DEFAULT_LANG];
  i18n.setLanguage(wishes.find(wish => wish && offered.includes(wish)) ?? 'en');
}

/** Chooses the account's own language as soon as the account is known: no page of the office begins in another one. */
export const followOwnLanguage = () =>
  reaction(
    () => pageClient().user?.adminLanguage,
    own => own && i18n.setLanguage(own),
    { fireImmediately: true },
  );

let keptFor: string | undefined;

/**
 * Notes the office's language for people who never chose one: their mails come in the one that they read. Some registered
 * in a language that the office lacks; they keep it until their address is confirmed and the office is open to them.
 */
export function keepOfficeLanguage(): void {
  const { user, settings } = pageClient();
  const language = i18n.getLanguage();
  const offered = globals.AVAILABLE_LANGUAGES_ADMIN;
  if (!user || !language || !offered.includes(language) || keptFor === user._id) return;
  const { adminLanguage: own } = user;
  if (own ? offered.includes(own) || isHeldUp(user) : settings.DEFAULT_LANG) return;
  keptFor = user._id;
  setAdminLanguage(user._id, language).catch(error => console.warn(error));
}

// An unanswered question leaves the language as it is.
const unanswered = () => undefined;

const ownTeam = () => Teams.live.findOne(clientState.get(activeTeam));

/** Sets the interface language for a group, team and device; without any of them for the group that is logged in. */
export async function setDefaultLanguage(
  group?: LanguageWishes['group'],
  team?: LanguageWishes['team'],
  device?: LanguageWishes['device'],
): Promise<void> {
  const wishes = { team, device, current: i18n.getLanguage(), browser: globalThis.navigator?.language };
  if (group || team || device) return choose(playerLanguage({ ...wishes, group }));
  const ownGroup = await getGroupForUser().catch(unanswered);
  if (ownGroup) choose(playerLanguage({ ...wishes, group: ownGroup, team: ownTeam() }));
}

/** Sets the interface language for the person who is logged in: a team's for players, else the person's own. */
export async function setLanguageByRole(): Promise<void> {
  const answer = await getUserRoles().catch(unanswered);
  // Without a login there are no roles, and the language stays.
  if (!answer?.roles.length) return;
  if (!answer.roles.includes('group')) return choose(pageClient().user?.adminLanguage);
  const group = await getGroupForUser().catch(unanswered);
  const team = ownTeam();
  // A team's own language comes before the one on the screen, even when the group doesn't offer it.
  if (group) choose(playerLanguage({ group, team, current: team?.teamLanguage ? undefined : i18n.getLanguage() }));
}
