import { id } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';

/** What became of an archiving: 200 done, 302 done before, 404 no such group, 502 the storage failed. */
export interface ServerStatus {
  status: 200 | 302 | 404 | 502;
  message: string;
}

/** Stores the records of a played group, closes its logins and keeps its statistics. */
export const archiveGroup = serverOperation('archiveGroup', [id], answers<ServerStatus>(), {
  // The operation has to wait for the storage between its changes.
  stages: true,
});

/** Takes a Location out of use, and archives its groups in the background. */
export const removeGame = serverOperation('removeGame', [id], answers<void>());
