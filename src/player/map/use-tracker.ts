/*
 * Ties a Tracker to the phone's position watch, to the client state and to the operations that
 * report and visit. Positions that are accurate enough go from the watch to the tracker, which
 * acts through the callbacks it was built with. Raising `resumes` starts the watch anew; that
 * happens when the phone resumes, and when the interval finds the device at a new trigger.
 */
import { useEffect, useMemo, useState } from 'react';
import { globals } from '#core/globals.ts';
import type { Team } from '#model/play/teams.ts';
import { clientState, pageClient } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { isAccurateEnough } from '#ui/map/accuracy.ts';
import { atEventIds, lastEventIds, lastKnownLocation, lastPositionAt } from '../client-state.ts';
import type { MapState } from './map-state.ts';
import type { MapTriggerRecord } from './map-triggers.ts';
import { trackUser, visit } from './operations.ts';
import { Tracker } from './tracker.ts';

const trackerOf = (team: Pick<Team, '_id' | 'groupId'>, state: MapState) =>
  new Tracker({
    get atEventIds() {
      return clientState.get(atEventIds);
    },
    set atEventIds(keys) {
      clientState.set(atEventIds, keys);
    },
    get lastEventIds() {
      return clientState.get(lastEventIds);
    },
    set lastEventIds(keys) {
      // An empty list is stored as undefined, while `atEventIds` is stored as it comes.
      clientState.set(lastEventIds, keys.length ? keys : undefined);
    },
    get lastPositionAt() {
      return clientState.get(lastPositionAt);
    },
    set lastPositionAt(time) {
      clientState.set(lastPositionAt, time);
    },
    show: state.locate,
    isConnected: () => pageClient().connection.status === 'connected',
    // With `||`, a setting of 0 falls back to `TRACK_WAIT_FOR` just as a missing one does.
    reportInterval: () => publicSettings().LOCATION_UPDATE_INTERVAL || globals.TRACK_WAIT_FOR,
    async report(report, phone) {
      // The location is remembered after `trackUser` has succeeded; if that fails, the earlier one
      // stays.
      await trackUser({ ...report, phone }, team._id);
      clientState.set(lastKnownLocation, report);
    },
    visit: (key, how) => visit(team, key, how),
  });

/** Milliseconds between looks for a trigger that has opened around a device that lies still. */
const lookEvery = 3000;

interface Tracking {
  team: Pick<Team, '_id' | 'groupId'>;
  state: MapState;
  triggers: readonly MapTriggerRecord[];
  /** This phone's positions count now. */
  isOn: boolean;
}

/** Follows this phone for its team. */
export function useTracker({ team: { _id, groupId }, state, triggers, isOn }: Tracking): Tracker {
  // Depends on the two ids and not on the team object, so a new object for the same team keeps the
  // tracker.
  const tracker = useMemo(() => trackerOf({ _id, groupId }, state), [_id, groupId, state]);
  const [resumes, setResumes] = useState(0);
  useEffect(() => {
    return phone.onResume(() => setResumes(count => count + 1));
  }, []);
  // `void` makes the effect return undefined, since React would take a returned value for a
  // cleanup.
  useEffect(() => void tracker.areas.set(triggers), [tracker, triggers]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: after a rest in the background the phone starts anew.
  useEffect(() => {
    if (!isOn) return;
    tracker.forgetPlace();
    const stop = phone.watchPosition(
      ({ coords }) => {
        if (isAccurateEnough(coords)) tracker.handle(coords);
        else console.info('Position not accurate enough');
      },
      state.loseLocation,
      globals.LOCATION_FINDING_TIMEOUT,
    );
    return () => {
      stop();
      tracker.forgetPlace();
    };
  }, [tracker, state, isOn, resumes]);
  useEffect(() => {
    // Raising `resumes` runs the effect above again, which stops the old watch before it begins
    // another.
    if (!isOn) return;
    // A watch that begins anew tells where the device is.
    const looking = setInterval(() => tracker.isAtNewTrigger() && setResumes(count => count + 1), lookEvery);
    return () => clearInterval(looking);
  }, [tracker, isOn]);
  return tracker;
}
