import type { MapLibreMap } from 'maplibre-gl';
import { reaction } from 'mobx';
import { isSamePlace } from '#core/geometry.ts';
import { globals } from '#core/globals.ts';
import type { MapState } from './map-state.ts';

const northUp = { bearing: 0, pitch: 0, zoom: globals.DEFAULT_ZOOM_PLAY };
const closeUp = { pitch: 45, zoom: globals.DEFAULT_ZOOM_PLAY_CLOSEUP };

/** Moves a map as the player and the phone want it. */
export class Camera {
  readonly #stops: (() => void)[];
  #isFollowing = false;

  constructor(
    readonly map: MapLibreMap,
    readonly state: MapState,
  ) {
    const rotated = map.on('rotate', () => state.rotate(map.getBearing()));
    const dragged = map.on('dragstart', () => state.lookAround());
    // Two fingers that come nearer take the team out of the middle.
    const rested = map.on('moveend', () => this.#follow());
    // A map that begins from afar first shows where it is.
    const start = setTimeout(() => state.mapCloseUp && this.#switchView(), 2000);
    this.#stops = [
      () => rotated.unsubscribe(),
      () => dragged.unsubscribe(),
      () => rested.unsubscribe(),
      () => clearTimeout(start),
      reaction(
        () => state.mapCloseUp,
        () => this.#switchView(),
      ),
      reaction(
        () => state.followed,
        () => this.#follow(),
        { fireImmediately: true },
      ),
      reaction(
        () => (state.mapCloseUp && state.positionTracking ? state.bearing : undefined),
        bearing => bearing !== undefined && !map.isMoving() && map.jumpTo({ bearing }),
      ),
    ];
  }

  resetCenter(): void {
    if (this.state.followed) this.map.setCenter(this.state.followed);
  }

  resetNorth(): void {
    this.map.resetNorthPitch();
  }

  stop(): void {
    for (const stop of this.#stops) stop();
  }

  #follow(): void {
    // A change of the view, or a hand that moves the map, comes to its end first.
    if (!this.state.positionTracking || this.map.isMoving() || this.#isFollowing || this.#isCentred()) return;
    // Seen from very far, the edge of the world keeps the team from the middle: the end of this move begins no other.
    this.#isFollowing = true;
    this.resetCenter();
    this.#isFollowing = false;
  }

  #isCentred(): boolean {
    const { followed } = this.state;
    return !followed || isSamePlace(this.map.getCenter(), followed);
  }

  #switchView(): void {
    const view = this.state.mapCloseUp ? { ...closeUp, bearing: this.state.bearing ?? 0 } : northUp;
    this.map.easeTo({ ...view, duration: 500 });
  }
}
