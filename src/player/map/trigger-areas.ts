import { Geofence } from '#core/geofence/geofence.ts';
import { GeofencedGroup } from '#core/geofence/geofenced-group.ts';
import { circlePolygon, type Position } from '#core/geometry.ts';
import { radiusOf } from '#model/content/trigger-radius.ts';
import { isInEffect, keyOf, type MapTriggerRecord } from './map-triggers.ts';

/** The areas of the triggers on the map, which tell what fires at a place. */
export class TriggerAreas {
  #triggers = new Map<string, MapTriggerRecord>();
  #group = new GeofencedGroup();
  /** The areas that were made before: they are dear to make, and a changed list holds most of them again. */
  #known = new Map<string, Geofence>();

  /** Takes over the triggers on the map. Those without an icon fire in other ways only. */
  set(triggers: readonly MapTriggerRecord[]): void {
    const known = new Map<string, Geofence>();
    this.#group = new GeofencedGroup();
    this.#triggers = new Map();
    for (const trigger of triggers.filter(({ eventIconId }) => eventIconId)) {
      const { lat, lng } = trigger.latlng;
      const circle = `${lat} ${lng} ${radiusOf(trigger)}`;
      const area =
        known.get(circle) ??
        this.#known.get(circle) ??
        new Geofence(circlePolygon({ lat, lng }, radiusOf(trigger)).LatLng);
      known.set(circle, area);
      this.#group.add(keyOf(trigger), [area]);
      this.#triggers.set(keyOf(trigger), trigger);
    }
    this.#known = known;
  }

  /** The keys of the triggers whose areas hold the place, in the order of the map. */
  around({ lat, lng }: Position): string[] {
    const here = this.#group.getValidKeys([lat, lng]);
    if (Math.abs(lng) < 179) return here;
    // Areas at the date line reach beyond 180 degrees.
    const all = new Set([...here, ...this.#group.getValidKeys([lat, lng - Math.sign(lng) * 360])]);
    return [...this.#triggers.keys()].filter(key => all.has(key));
  }

  /** The triggers around a place that fire now. */
  at(place: Position): string[] {
    return this.around(place).filter(key => {
      const trigger = this.#triggers.get(key);
      return trigger && isInEffect(trigger);
    });
  }
}
