import { clientState, pageClient } from '#platform/client/page.ts';
import { selectedAdminGroup } from '#ui/client-state.ts';

/** The data space that the back office shows: the one that the staff chose, else the reader's own. */
export const shownPartition = (): string | null =>
  clientState.get(selectedAdminGroup) || pageClient().user?.group || null;

/** For a new record to show: what the staff make is theirs, and would be missing among a customer's data. */
export const showOwnPartition = (): void => clientState.set(selectedAdminGroup, undefined);
