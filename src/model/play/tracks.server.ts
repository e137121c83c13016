import { setTimeout as sleep } from 'node:timers/promises';
import { partsOf } from '#platform/server/portions.ts';
import { serverRunning } from '#platform/server/running.ts';
import type { Server } from '#platform/server/server.ts';
import { passed } from '#platform/server/steady-clock.ts';
import { Turns } from '#platform/server/turns.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Call } from '#platform/shared/operation.ts';
import { reachTeam, refuseUnless, teamOfGroup } from '../access.ts';
import { lockGroup } from '../places/group-lock.ts';
import { trackUser } from './map-operations.ts';
import { beginAt } from './placements.server.ts';
import { type Track, Tracks } from './tracks.ts';

type Report = Pick<Track, 'coords' | 'createdAt' | 'phone'>;

function renew(track: Track, report: Report): void {
  const { coords, createdAt, phone } = track;
  if (report.phone !== phone) track.before = { coords, createdAt };
  Object.assign(track, report);
}

const gatherMs = 1000;
const knownMs = 60_000;

/** How many positions are stored together: whoever changes one of them waits for all. */
const storedAtOnce = 200;

/**
 * Positions come each second from thousands of phones. Those of one second are stored, and told to whoever follows the
 * teams, together. Who reports for which team is checked once a minute.
 */
class Reports {
  #waiting = new Map<string, Report>();
  #next?: Promise<void>;
  #storing: Promise<unknown> = Promise.resolve();
  /** Tracks by who reports for which team, those that were checked first before others. */
  readonly #tracks = new Map<string, { trackId: Promise<string>; until: number }>();
  /** By group, the first positions of its teams. */
  readonly beginnings = new Turns();

  constructor(readonly server: Server) {}

  /** The reporter's track. What is reported during a check waits for that one's end, which may be a refusal. */
  trackOf(reporter: string, check: () => Promise<string>): Promise<string> {
    const now = passed();
    const known = this.#tracks.get(reporter);
    if (known && known.until > now) return known.trackId;
    for (const [old, { until }] of this.#tracks) {
      if (until > now) break;
      this.#tracks.delete(old);
    }
    const checked = { trackId: check(), until: now + knownMs };
    this.#tracks.set(reporter, checked);
    checked.trackId.catch(() => {
      if (this.#tracks.get(reporter) === checked) this.#tracks.delete(reporter);
    });
    return checked.trackId;
  }

  /** Ends when the position is stored, or a newer one of the same track in its place. */
  add(trackId: string, report: Report): Promise<void> {
    this.#waiting.set(trackId, report);
    this.#next ??= this.#storeSoon();
    return this.#next;
  }

  async #storeSoon(): Promise<void> {
    // A slow store gets the positions less often, not in ever more heaps at once.
    await Promise.allSettled([sleep(gatherMs), this.#storing]);
    const reports = this.#waiting;
    this.#waiting = new Map();
    this.#next = undefined;
    this.#storing = this.#store(reports);
    await this.#storing;
  }

  async #store(reports: ReadonlyMap<string, Report>): Promise<void> {
    for (const part of partsOf([...reports.keys()], storedAtOnce)) {
      await this.server.transaction(() =>
        Tracks.updateMany({ _id: { in: part } }, track => {
          const report = reports.get(track._id);
          if (report) renew(track, report);
        }),
      );
    }
  }
}

const reportsOf = new WeakMap<Server, Reports>();

function ownReports(): Reports {
  const { server } = serverRunning();
  const reports = reportsOf.get(server) ?? new Reports(server);
  reportsOf.set(server, reports);
  return reports;
}

/**
 * The track of the caller, who has to be one of the team's players. A team's first position has more to do, and waits for its
 * turn without its group's lock: hundreds come at once when a game begins, and a tap shall wait for one of them at most.
 */
async function checkedTrack(call: Call, teamId: string, report: Report): Promise<string> {
  const { userId } = call;
  const refusal = [403, 'Track - Unauthorized'] as const;
  const seen = await reachTeam(call, teamId, ['group'], ...refusal);
  refuseUnless(!!seen && !!userId, ...refusal);
  const { groupId } = seen;
  const which = { team: teamId, groupId, userId };
  const known = async () => (await Tracks.findOne(which))?._id;
  const trackId = seen.randomLoginEventsPlaced && (await known());
  if (trackId) return trackId;
  const { server, partition } = serverRunning();
  const begin = async () => {
    await lockGroup(groupId);
    const team = await teamOfGroup(groupId, teamId);
    refuseUnless(!!team, ...refusal);
    if (!team.randomLoginEventsPlaced) await beginAt(team, report.coords);
    return (await known()) ?? Tracks.insert({ ...which, ...report });
  };
  return ownReports().beginnings.take(groupId, () => server.transaction(begin, { partition, userId }));
}

trackUser.serve(async (call, { coords, phone = '' }, teamId) => {
  const report = { coords, createdAt: new Date(serverNow()), phone };
  const reports = ownReports();
  // All players of a group share its account, and not all may report for this team.
  const reporter = `${call.server?.phone ?? call.userId} ${teamId}`;
  const trackId = await reports.trackOf(reporter, () => checkedTrack(call, teamId, report));
  await reports.add(trackId, report);
  return 1;
});
