import type { Position } from '#core/geometry.ts';
import type { Team } from '#model/play/teams.ts';
import type { handleEventTriggered as HandleEventTriggered } from '#model/play/trigger-entry.ts';
import { remote } from '#platform/client/remote.ts';
import type { Operation } from '#platform/shared/operation.ts';
import type { PositionReport } from './positions.ts';

/** Never sent late: by then the team is somewhere else. */
export const trackUser = remote<Operation<[PositionReport, teamId: string]>>('trackUser', { sendOnce: true });

export const removeMapOverlay = remote<Operation<[teamId: string]>>('removeMapOverlay');

export const placeUserLatLngEvent =
  remote<Operation<[teamId: string, eventId: string, placementId: string | undefined, Position]>>(
    'placeUserLatLngEvent',
  );

const handleEventTriggered = remote<typeof HandleEventTriggered>('handleEventTriggered');

/** Fires a trigger for a team. What follows reaches its players by alerts. */
export const fire = ({ _id, groupId }: Pick<Team, '_id' | 'groupId'>, triggerKey: string): void =>
  void handleEventTriggered(groupId, _id, triggerKey).catch(error => console.warn(error));
