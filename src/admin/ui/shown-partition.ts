import { TrovelRoot } from '#model/partitions.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { selectedAdminGroup } from '#ui/client-state.ts';

/** The data space that the back office shows: the one that the staff chose, else the reader's own. */
export const shownPartition = (): string | null =>
  clientState.get(selectedAdminGroup) || pageClient().user?.group || null;

/** The one customer whom the staff chose; nothing when they look at all of them. */
export function chosenCustomer(): string | undefined {
  const chosen = clientState.get(selectedAdminGroup);
  return chosen === TrovelRoot ? undefined : chosen || undefined;
}

/** Leads back to the staff's own data space, which has the records that they make: no customer's does. */
export const showOwnPartition = (): void => clientState.set(selectedAdminGroup, undefined);
