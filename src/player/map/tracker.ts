import type { Position } from '#core/geometry.ts';
import type { Visit } from '#model/play/progress.ts';
import type { Coordinates } from '#model/play/tracks.ts';
import { randomId } from '#platform/shared/ids.ts';
import { type PositionReport, reportOf } from './positions.ts';
import { TriggerAreas } from './trigger-areas.ts';

interface Surroundings {
  /** Accuracy in metres. */
  show(position: Position, accuracy: number | undefined): void;
  /** The triggers at the last position; nothing after a rest. */
  atEventIds: readonly string[] | undefined;
  /** The triggers at the last position, over all rests. */
  lastEventIds: readonly string[];
  /** When the last position came, by the clock that goes on while the phone rests. */
  lastPositionAt: number;
  isConnected(): boolean;
  /** Milliseconds between two reports. */
  reportInterval(): number;
  /** `phone` is another one after each rest. */
  report(report: PositionReport, phone: string): Promise<unknown>;
  /** `stays`: the phone has been there all the time, or as good as. */
  visit(triggerKey: string, how: Omit<Visit, 'phone'>): void;
}

/** Milliseconds in which the position of somebody at the edge of an area may move out and in again. */
const unsteadiness = 20_000;

/** Milliseconds without a position after which the team may have been anywhere. */
const rest = 60_000;
/** The same milliseconds at a place where this phone was last: players read there, while others look around. */
const longRest = 600_000;
/** Milliseconds without a position after which a device lies still: phones on the way tell theirs each second. */
const stillness = 3000;
/** Metres of accuracy at which a place is sure: a phone that was taken out knows its place roughly at first. */
const sureAccuracy = 30;

/** Handles each position of a team's main device: tells the server, and fires the triggers that it enters. */
export class Tracker {
  readonly areas = new TriggerAreas();
  /** The time of the last report, by a clock that doesn't jump when the phone's time is set. */
  #reportedAt = Number.NEGATIVE_INFINITY;
  readonly #leftAt = new Map<string, number>();
  #phone = randomId();
  /** When the phone was taken out, and how long it had rested; nothing once it is sure of its place. */
  #woke?: { at: number; after: number };
  /** Since when the phone has looked at something else than its place. */
  #awaySince?: number;
  /** The last position, until the phone looks at something else. */
  #last?: { place: Position; at: number };

  constructor(readonly surroundings: Surroundings) {}

  handle(position: Coordinates): void {
    const place = { lat: position.latitude, lng: position.longitude };
    // Phones that don't know their place say 0.
    if (place.lat && place.lng) {
      this.surroundings.show(place, position.accuracy);
      this.#noticeRest();
      void this.#report(position);
    }
    this.#enter(place);
    this.#last = { place, at: performance.now() };
    if (position.accuracy !== undefined && position.accuracy <= sureAccuracy) this.#woke = undefined;
  }

  #noticeRest(): void {
    const now = Date.now();
    const silence = Math.abs(now - this.surroundings.lastPositionAt);
    // The time outlives the page, and isn't worth a note each second.
    if (silence > rest / 6) this.surroundings.lastPositionAt = now;
    if (silence <= rest) return;
    this.#woke = { at: performance.now(), after: silence };
    this.#phone = randomId();
  }

  /** The next position enters every trigger at its place, also those in which the team already stood. */
  forgetPlace(): void {
    this.surroundings.atEventIds = undefined;
    this.#last = undefined;
    this.#awaySince ??= performance.now();
  }

  /** Whether a trigger has opened around a device that lies still: some tell no position until it changes. */
  isAtNewTrigger(): boolean {
    if (!this.#last || performance.now() - this.#last.at < stillness) return false;
    return this.areas.at(this.#last.place).some(key => !this.surroundings.atEventIds?.includes(key));
  }

  /** Players who read a message at the edge of an area haven't left it meanwhile, unless they read for long. */
  #passAway(now: number): void {
    const away = now - (this.#awaySince ?? now);
    this.#awaySince = undefined;
    if (away < rest) for (const [key, at] of this.#leftAt) this.#leftAt.set(key, at + away);
  }

  /** Reports a position. Without a connection none is sent, now or later: by then the team is somewhere else. */
  async #report(position: Coordinates): Promise<void> {
    const now = performance.now();
    const before = this.#reportedAt;
    if (!this.surroundings.isConnected() || now - before <= this.surroundings.reportInterval()) return;
    this.#reportedAt = now;
    try {
      await this.surroundings.report(reportOf(position), this.#phone);
    } catch {
      // The next position makes up for one that was not taken.
      if (this.#reportedAt === now) this.#reportedAt = before;
    }
  }

  #enter(place: Position): void {
    const { atEventIds: before = [], lastEventIds: last } = this.surroundings;
    const here = this.areas.at(place);
    const now = performance.now();
    this.#passAway(now);
    const around = this.areas.around(place);
    for (const key of last) if (!around.includes(key)) this.#leftAt.set(key, now);
    const wasJustThere = (key: string) =>
      last.includes(key) || now - (this.#leftAt.get(key) ?? Number.NEGATIVE_INFINITY) < unsteadiness;
    this.surroundings.atEventIds = here.length ? here : undefined;
    this.surroundings.lastEventIds = here;
    const rested = this.#woke && now - this.#woke.at <= unsteadiness ? this.#woke.after : 0;
    for (const key of here) {
      if (before.includes(key)) continue;
      const stays = wasJustThere(key);
      const wakes = rested > (stays ? longRest : rest) ? this.#phone : undefined;
      this.surroundings.visit(key, { stays, wakes, reportsAs: this.#phone });
    }
  }
}
