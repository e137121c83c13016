import type { Coordinates } from '#model/play/tracks.ts';
import { isPlace, type PositionReport, reportOf } from './positions.ts';
import { TriggerAreas } from './trigger-areas.ts';

interface Surroundings {
  /** The triggers at the last position. */
  atEventIds: readonly string[] | undefined;
  isConnected(): boolean;
  /** Milliseconds between two reports. */
  reportInterval(): number;
  report(report: PositionReport): Promise<unknown>;
  fire(triggerKey: string): void;
}

/** What follows from each position of a team's main device: the server hears of it, and triggers fire that it enters. */
export class Tracker {
  readonly areas = new TriggerAreas();
  /** By a clock that nobody sets. */
  #reportedAt = Number.NEGATIVE_INFINITY;

  constructor(readonly surroundings: Surroundings) {}

  handle(position: Coordinates): void {
    if (isPlace(position)) void this.#report(position);
    this.#enter(position);
  }

  /** The next position enters every trigger at its place, also those in which the team already stood. */
  forgetPlace(): void {
    this.surroundings.atEventIds = undefined;
  }

  /** Without a connection nothing is sent, now or later: by then the team is somewhere else. */
  async #report(position: Coordinates): Promise<void> {
    const now = performance.now();
    const before = this.#reportedAt;
    if (!this.surroundings.isConnected() || now - before <= this.surroundings.reportInterval()) return;
    this.#reportedAt = now;
    try {
      await this.surroundings.report(reportOf(position));
    } catch {
      // The next position makes up for it.
      if (this.#reportedAt === now) this.#reportedAt = before;
    }
  }

  #enter({ latitude, longitude }: Coordinates): void {
    const before = this.surroundings.atEventIds ?? [];
    const here = this.areas.at({ lat: latitude, lng: longitude });
    this.surroundings.atEventIds = here.length ? here : undefined;
    for (const key of here) if (!before.includes(key)) this.surroundings.fire(key);
  }
}
