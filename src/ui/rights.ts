import { clientState, pageClient } from '#platform/client/page.ts';
import { hasRole } from '#platform/shared/users.ts';
import { featureFlags } from './client-state.ts';

// Rights of the signed-in person, as the screens need them. The server decides by rules of its own.

export const userIsInRole = (...roles: string[]): boolean => hasRole(pageClient().user, ...roles);

/** Whether the person may use the back office. */
export const isAdmin = (): boolean => userIsInRole('admin', 'root');

/** Whether the person belongs to the operator's staff. */
export const isRoot = (): boolean => userIsInRole('root');

/** Whether the person leads all groups of the customer, not one alone. */
export const isUnscopedGameleader = (): boolean => userIsInRole('gameleader');

/** Whether the customer has this feature. */
export const featureFlag = (name: string): boolean => clientState.get(featureFlags)?.includes(name) ?? false;

/** Whether the person may change a record of which `user` is the owner. */
export const userHasWritePermission = (record: { user?: string } | undefined): boolean =>
  isRoot() || (record?.user !== undefined && record.user === pageClient().userId);
