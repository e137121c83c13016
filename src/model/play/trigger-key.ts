import type { StepEntry } from './progress.ts';

/** A trigger of a team, or one of its copies that a team placed on the map. */
export interface TriggerKey {
  eventId: string;
  placementId?: string;
}

export function readTriggerKey(key: string): TriggerKey {
  const [eventId = '', placementId] = key.split('---');
  return placementId ? { eventId, placementId } : { eventId };
}

export const writeTriggerKey = ({ eventId, placementId }: TriggerKey): string =>
  placementId ? `${eventId}---${placementId}` : eventId;

/** Entries of reviews have a suffix behind the trigger's id. */
export const triggerIdOf = (eventId: string): string => eventId.split('_')[0] ?? eventId;

/** The first entry of the trigger; of the placed copy when the key names one. */
export const findEntry = <E extends Pick<StepEntry, 'eventId' | 'placementId'>>(
  entries: readonly E[] | undefined,
  { eventId, placementId }: TriggerKey,
): E | undefined =>
  entries?.find(entry => entry.eventId === eventId && (!placementId || entry.placementId === placementId));
