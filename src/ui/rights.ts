import { clientState, pageClient } from '#platform/client/page.ts';
import { hasRole } from '#platform/shared/users.ts';
import { featureFlags } from './client-state.ts';

// What the screens ask about the person who is signed in. The server decides by rules of its own.

export const userIsInRole = (...roles: string[]): boolean => hasRole(pageClient().user, ...roles);

/** May use the back office. */
export const isAdmin = (): boolean => userIsInRole('admin', 'root');

/** Belongs to the operator's staff. */
export const isRoot = (): boolean => userIsInRole('root');

/** Leads all groups of the customer, not one alone. */
export const isUnscopedGameleader = (): boolean => userIsInRole('gameleader');

/** The customer has this feature. */
export const featureFlag = (name: string): boolean => clientState.get(featureFlags)?.includes(name) ?? false;

/** May change a record of which `user` is the owner. */
export const userHasWritePermission = (record: { user?: string } | undefined): boolean =>
  isRoot() || (record?.user !== undefined && record.user === pageClient().userId);
