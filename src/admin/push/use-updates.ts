import { useEffect, useState } from 'react';
import { chosenCustomer } from '#admin/ui/shown-partition.ts';
import type { checkPushUpdatesAvailable, OutdatedLocation, PushableLocation } from '#model/push/push-operations.ts';
import type { getTTSUpdatesAll } from '#model/speech/speech-operations.ts';
import type { Client } from '#platform/client/client.ts';
import { remote } from '#platform/client/remote.ts';
import { askWorker } from '#ui/worker.ts';

/** The changes that the Locations of a game type lack, as far as they are known yet. */
export interface Updates {
  locations?: OutdatedLocation[];
  /** The Locations whose texts are spoken. */
  speaking?: PushableLocation[];
  /** Why one of the two could not be read. */
  failures: { readonly [of in 'locations' | 'speaking']?: unknown };
}

/** The Locations that lack changes, themselves or in their groups; of the customer whom the staff chose. */
export const outdatedLocations = async (gameTypeId: string, client: Client): Promise<OutdatedLocation[]> => {
  const lacking = remote<typeof checkPushUpdatesAvailable>('checkPushUpdatesAvailable', { client });
  return (await lacking('all', gameTypeId, false, chosenCustomer())) as OutdatedLocation[];
};

/** Asks once, when the page opens: each answer shows as soon as it is there. */
export function useUpdates(gameTypeId: string): Updates {
  const [updates, setUpdates] = useState<Updates>({ failures: {} });
  useEffect(() => {
    const add = (found: Partial<Updates>) => setUpdates(before => ({ ...before, ...found }));
    const fail = (failures: Updates['failures']) =>
      setUpdates(before => ({ ...before, failures: { ...before.failures, ...failures } }));
    const ask = (client: Client) =>
      Promise.all([
        outdatedLocations(gameTypeId, client).then(
          locations => add({ locations }),
          locations => fail({ locations }),
        ),
        remote<typeof getTTSUpdatesAll>('getTTSUpdatesAll', { client })(gameTypeId, chosenCustomer()).then(
          speaking => add({ speaking }),
          speaking => fail({ speaking }),
        ),
      ]);
    askWorker(ask).catch(reason => fail({ locations: reason, speaking: reason }));
  }, [gameTypeId]);
  return updates;
}
