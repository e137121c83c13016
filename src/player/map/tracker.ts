import type { Position } from '#core/geometry.ts';
import type { Coordinates } from '#model/play/tracks.ts';
import { type PositionReport, reportOf } from './positions.ts';
import { TriggerAreas } from './trigger-areas.ts';

interface Surroundings {
  /** Accuracy in metres. */
  show(position: Position, accuracy: number | undefined): void;
  /** The triggers at the last position; nothing after a rest. */
  atEventIds: readonly string[] | undefined;
  /** The same, over all rests. */
  lastEventIds: readonly string[];
  isConnected(): boolean;
  /** Milliseconds between two reports. */
  reportInterval(): number;
  report(report: PositionReport): Promise<unknown>;
  /** `stays`: the phone has been there all the time, or as good as. */
  visit(triggerKey: string, stays: boolean): void;
}

/** Milliseconds. The position of somebody who stands at the edge of an area moves out and in again. */
const unsteadiness = 20_000;

/** What follows from each position of a team's main device: the server hears of it, and triggers fire that it enters. */
export class Tracker {
  readonly areas = new TriggerAreas();
  /** By a clock that doesn't jump when the phone's time is set. */
  #reportedAt = Number.NEGATIVE_INFINITY;
  readonly #leftAt = new Map<string, number>();

  constructor(readonly surroundings: Surroundings) {}

  handle(position: Coordinates): void {
    const place = { lat: position.latitude, lng: position.longitude };
    // Phones that know nothing say 0.
    if (place.lat && place.lng) {
      this.surroundings.show(place, position.accuracy);
      void this.#report(position);
    }
    this.#enter(place);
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

  #enter(place: Position): void {
    const { atEventIds: before = [], lastEventIds: last } = this.surroundings;
    const here = this.areas.at(place);
    const now = performance.now();
    const around = this.areas.around(place);
    for (const key of last) if (!around.includes(key)) this.#leftAt.set(key, now);
    const wasJustThere = (key: string) =>
      last.includes(key) || now - (this.#leftAt.get(key) ?? Number.NEGATIVE_INFINITY) < unsteadiness;
    this.surroundings.atEventIds = here.length ? here : undefined;
    this.surroundings.lastEventIds = here;
    for (const key of here) if (!before.includes(key)) this.surroundings.visit(key, wasJustThere(key));
  }
}
