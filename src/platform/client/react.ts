import { useEffect, useState } from 'react';
import type { Wanted } from '#platform/shared/publications.ts';
import { write } from '#platform/shared/wire.ts';
import type { Client } from './client.ts';
import { pageClient } from './page.ts';

/**
 * Subscribes for as long as the component is shown, and tells whether the data are here. Call it in an `observer`. A
 * list with other arguments exchanges what differs.
 */
export function useSubscriptions(wanted: readonly Wanted[], client: Client = pageClient()): boolean {
  const [list] = useState(() => client.subscriptionList());
  const key = write(wanted);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list counts by its value.
  useEffect(() => void list.set(wanted), [list, key]);
  useEffect(() => () => list.stop(), [list]);
  return list.holds(wanted) && list.ready;
}
