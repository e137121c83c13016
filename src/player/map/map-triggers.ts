import type { Position } from '#core/geometry.ts';
import { utcDiffToNow } from '#core/time.ts';
import type { Texts } from '#model/content/texts.ts';
import type { TriggerCopy, TriggerSettings } from '#model/content/triggers.ts';
import type { Team } from '#model/play/teams.ts';
import { writeTriggerKey } from '#model/play/trigger-key.ts';
import { isSame } from '#platform/shared/changes.ts';

/** The state that counts for a copy of a trigger. */
type OwnState = Pick<TriggerCopy, 'active' | 'visible' | 'activeTimeout'>;

/** A trigger that stands on the map, with all that its marker, its circle and its geofence need. */
export interface MapTriggerRecord extends TriggerSettings, OwnState {
  _id: string;
  placementId?: string;
  latlng: Position;
  eventName?: Texts;
  eventDescription?: Texts;
  eventRadius?: number | null;
  /** The team may read again what this trigger showed. */
  hasSticky: boolean;
}

export const keyOf = ({ _id, placementId }: Pick<MapTriggerRecord, '_id' | 'placementId'>): string =>
  writeTriggerKey({ eventId: _id, placementId });

/** The team's triggers that stand on the map, in their order. */
export function mapTriggersOf({ events, stickySteps }: Pick<Team, 'events' | 'stickySteps'>): MapTriggerRecord[] {
  const sticky = new Set(stickySteps?.map(writeTriggerKey));
  return (events ?? []).flatMap((event: TriggerCopy) => {
    const { _id, placementId, latlng, eventName, eventDescription, eventRadius, genericProperties } = event;
    if (event.eventType !== 'latlng' || !latlng) return [];
    return {
      ...genericProperties,
      _id,
      placementId,
      latlng,
      eventName,
      eventDescription,
      eventRadius,
      active: event.active ?? genericProperties?.eventActive,
      visible: event.visible ?? genericProperties?.eventVisible,
      activeTimeout: event.activeTimeout ?? genericProperties?.eventActiveTimeout,
      hasSticky: sticky.has(keyOf(event)),
    };
  });
}

/**
 * Whether the map may stay as it is, though something else of the team has changed. What the office corrects while people
 * play, such as a radius that is too small, has to reach the phones that show the map.
 */
export const isSameDrawing = (next: readonly MapTriggerRecord[], drawn: readonly MapTriggerRecord[]): boolean =>
  isSame(next, drawn);

/** Whether a change is pending: `active` holds the new state already, and the old one still counts. */
export const isChanging = ({ activeTimeout }: Pick<OwnState, 'activeTimeout'>): boolean =>
  !!activeTimeout?.timestamp && utcDiffToNow(activeTimeout.timestamp) > 0;

/** Whether the trigger fires now when a team walks into it. */
export const isInEffect = (trigger: Pick<OwnState, 'active' | 'activeTimeout'>): boolean =>
  (trigger.active === false) === isChanging(trigger);

/** Whether its marker looks as if nothing happened there. */
export const looksInactive = (trigger: Pick<OwnState, 'active' | 'activeTimeout'>): boolean =>
  isChanging(trigger) ? !isInEffect(trigger) : !trigger.active;

/** When the first of the pending changes takes effect, by the server's clock; nothing when none is pending. */
export function nextChange(triggers: readonly MapTriggerRecord[]): number | undefined {
  const times = triggers.filter(isChanging).map(({ activeTimeout }) => Number(activeTimeout?.timestamp));
  // A change counts from less than one whole second before its time.
  return times.length ? Math.min(...times) - 999 : undefined;
}
