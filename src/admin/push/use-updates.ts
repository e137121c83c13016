import { useEffect, useState } from 'react';
import { type PushedKind, pushedKinds } from '#model/office/worker-jobs.ts';
import type { checkPushUpdatesAvailable, PushableLocation } from '#model/push/push-operations.ts';
import type { getTTSUpdatesAll } from '#model/speech/speech-operations.ts';
import { remote } from '#platform/client/remote.ts';
import { askWorker } from '#ui/worker.ts';

/** What the Locations of a game type lack, as far as it is known yet. */
export interface Updates extends Partial<Record<PushedKind, boolean>> {
  locations?: PushableLocation[];
  /** The Locations whose texts are spoken. */
  speaking?: PushableLocation[];
  /** Nothing more will come. */
  isComplete?: boolean;
}

/** Asks once, when the page opens: each answer shows as soon as it is there. */
export function useUpdates(gameTypeId: string): Updates {
  const [updates, setUpdates] = useState<Updates>({});
  useEffect(() => {
    const add = (found: Updates) => setUpdates(before => ({ ...before, ...found }));
    void askWorker(async client => {
      const speaking = remote<typeof getTTSUpdatesAll>('getTTSUpdatesAll', { client });
      const lacking = remote<typeof checkPushUpdatesAvailable>('checkPushUpdatesAvailable', { client });
      await Promise.allSettled([
        speaking(gameTypeId).then(locations => add({ speaking: locations })),
        lacking('all', gameTypeId, false).then(answer => add({ locations: answer as PushableLocation[] })),
        ...pushedKinds.map(async kind => {
          const answer = await lacking(kind, gameTypeId, false);
          add({ [kind]: Array.isArray(answer) ? answer.length > 0 : !!answer });
        }),
      ]);
      add({ isComplete: true });
    });
  }, [gameTypeId]);
  return updates;
}
