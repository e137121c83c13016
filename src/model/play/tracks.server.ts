import { setTimeout as sleep } from 'node:timers/promises';
import { afterCommit } from '#platform/server/binding.ts';
import { serverRunning } from '#platform/server/running.ts';
import type { Server } from '#platform/server/server.ts';
import { passed } from '#platform/server/steady-clock.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Call } from '#platform/shared/operation.ts';
import { holdTeam, refuseUnless } from '../access.ts';
import { trackUser } from './map-operations.ts';
import { placeAroundTeam } from './placements.server.ts';
import { type Track, Tracks } from './tracks.ts';

type Report = Pick<Track, 'coords' | 'createdAt' | 'phone'>;

function renew(track: Track, report: Report): void {
  const { coords, createdAt, phone } = track;
  if (report.phone !== phone) track.before = { coords, createdAt };
  Object.assign(track, report);
}

const gatherMs = 1000;
const knownMs = 60_000;

/**
 * Positions come each second from thousands of phones. Those of one second are stored, and told to whoever follows the
 * teams, together. Who reports for which team is checked once a minute.
 */
class Reports {
  #waiting = new Map<string, Report>();
  #next?: Promise<void>;
  #storing: Promise<unknown> = Promise.resolve();
  /** Tracks by who reports for which team, the oldest first. */
  readonly #known = new Map<string, { trackId: string; until: number }>();

  constructor(readonly server: Server) {}

  trackOf(reporter: string): string | undefined {
    const known = this.#known.get(reporter);
    return known && known.until > passed() ? known.trackId : undefined;
  }

  remember(reporter: string, trackId: string): void {
    const now = passed();
    for (const [old, { until }] of this.#known) {
      if (until > now) break;
      this.#known.delete(old);
    }
    this.#known.delete(reporter);
    this.#known.set(reporter, { trackId, until: now + knownMs });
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
    this.#storing = this.server.transaction(() =>
      Tracks.updateMany({ _id: { in: [...reports.keys()] } }, track => {
        const report = reports.get(track._id);
        if (report) renew(track, report);
      }),
    );
    await this.#storing;
  }
}

const reportsOf = new WeakMap<Server, Reports>();

function ownReports(): Reports {
  const { server } = serverRunning();
  const reports = reportsOf.get(server) ?? new Reports(server);
  reportsOf.set(server, reports);
  return reports;
}

/** Stores a position with all checks, and does what a team's first one sets going. Gives the id of the track. */
async function storeChecked(call: Call, teamId: string, report: Report): Promise<string> {
  const { userId } = call;
  const refusal = [403, 'Track - Unauthorized'] as const;
  const team = await holdTeam(call, teamId, ['group'], ...refusal);
  refuseUnless(!!team && !!userId, ...refusal);
  if (!team.randomLoginEventsPlaced) await placeAroundTeam(team, report.coords);
  const which = { team: teamId, groupId: team.groupId, userId };
  const trackId = await Tracks.update(which, track => {
    renew(track, report);
    return track._id;
  });
  return trackId ?? Tracks.insert({ ...which, ...report });
}

trackUser.serve(async (call, { coords, phone = '' }, teamId) => {
  const report = { coords, createdAt: new Date(serverNow()), phone };
  const reporter = `${call.userId} ${teamId}`;
  const reports = ownReports();
  const known = reports.trackOf(reporter);
  if (known) {
    await reports.add(known, report);
  } else {
    const trackId = await storeChecked(call, teamId, report);
    afterCommit(() => reports.remember(reporter, trackId));
  }
  return 1;
});
