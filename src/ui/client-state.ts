import type { PublicCustomerSettings } from '#model/office/settings.ts';
import type { LocationCount } from '#model/places/location-operations.ts';
import { stateKey } from '#platform/client/state.ts';

// State that the page keeps between screens and that several interfaces read. A screen's own keys stand beside it.

export const interfaceLanguage = stateKey<string>('i18n_lang');

/** The team for which this phone plays. */
export const activeTeam = stateKey<string>('activeTeam', { keep: 'login' });
/** The group's login has accepted the disclaimer. */
export const disclaimerAccepted = stateKey<boolean>('disclaimerAccepted', { keep: 'login' });
/** The code with which this phone came in, and the team that it names. */
export const accessCode = stateKey<string>('accessCode', { keep: 'login' });
export const accessTeam = stateKey<string>('accessTeam', { keep: 'login' });

/** The data on which the pages of a role rely are here: a record that is still missing doesn't exist. */
export const dataLoaded = stateKey<boolean>('dataLoaded', { initial: false });
/** The public settings of the signed-in person's customer. */
export const userSettings = stateKey<PublicCustomerSettings>('USER_SETTINGS');
export const featureFlags = stateKey<readonly string[]>('featureFlags');
/** How many Locations an admin has. */
export const gameCount = stateKey<LocationCount>('gameCount', { keep: 'login' });
/** The customer whose data the operator's staff look at. */
export const selectedAdminGroup = stateKey<string>('selectedAdminGroup');
/** The game type whose Locations alone are wanted. */
export const gameTypeFilter = stateKey<string>('gameTypeFilter', { keep: 'login' });
/** The language that the editors are editing. */
export const editingLang = stateKey<string>('editingLang');

/** Length and period, in days, of a game leader's list of groups. */
export const groupsLimit = stateKey<number>('groupsLimit', { initial: 50 });
export const maxDays = stateKey<number>('maxDays', { keep: 'login', initial: 1 });
