import type { Pair } from '../geometry.ts';
import type { Geofence } from './geofence.ts';

interface Entry {
  readonly id: string;
  readonly whiteouts: readonly Geofence[];
  readonly blackouts: readonly Geofence[];
}

function isPointValid(point: Readonly<Pair>, { whiteouts, blackouts }: Entry): boolean {
  if (blackouts.some(area => area.inside(point))) return false;
  return !whiteouts.length || whiteouts.some(area => area.inside(point));
}

/** Areas under keys, which tell together in which of them a point lies. */
export class GeofencedGroup {
  entries: readonly Entry[] = [];

  /**
   * Puts an entry at the end, in place of an older one with the same id. A point belongs to it when it lies in any of
   * the `whiteouts`, or there are none, and in none of the `blackouts`.
   */
  add(id: string, whiteouts: readonly Geofence[] = [], blackouts: readonly Geofence[] = []): void {
    this.remove(id);
    this.entries = [...this.entries, { id, whiteouts, blackouts }];
  }

  remove(id: string): void {
    this.entries = this.entries.filter(entry => entry.id !== id);
  }

  isValidKey(point: Readonly<Pair>, id: string): boolean {
    const entry = this.entries.find(other => other.id === id);
    return entry !== undefined && isPointValid(point, entry);
  }

  /** The keys of all areas in which the point lies, in the order in which they were last added. */
  getValidKeys(point: Readonly<Pair>): string[] {
    return this.entries.filter(entry => isPointValid(point, entry)).map(({ id }) => id);
  }
}
