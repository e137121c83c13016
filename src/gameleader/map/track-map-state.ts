import { makeAutoObservable } from 'mobx';
import type { Position } from '#core/geometry.ts';
import type { MapEvent } from './trigger-details.tsx';

/** The state of a game leader's map. Lives as long as the page. */
export class TrackMapState {
  /** The place that the map keeps in its middle: nothing once somebody has dragged it. */
  follows: 'centre' | 'team' | 'own position' | undefined = 'centre';
  /** The team whose triggers show; without one, those of the whole group. */
  displayEventsForTeam: string | undefined = undefined;
  selectedEvent: MapEvent | undefined = undefined;
  /** Triggers can be dragged to another place. */
  moveMarkers = false;
  ownPosition: Position | undefined = undefined;
  /** The centre stays where it is, whatever becomes known about the game leader's position. */
  isSettled = false;
  locationFindingError = false;

  /** The place to which the centre's button leads, and around which random triggers are placed. */
  centerLatLng: Position;

  constructor(readonly start: Position) {
    this.centerLatLng = start;
    makeAutoObservable(this, {}, { deep: false, autoBind: true });
  }

  selectTeam(teamId: string): void {
    this.displayEventsForTeam = teamId;
    this.selectedEvent = undefined;
    this.follows = 'team';
  }

  showGroup(): void {
    this.displayEventsForTeam = undefined;
    this.selectedEvent = undefined;
    this.follows = 'centre';
  }

  selectEvent(event: MapEvent | undefined): void {
    this.selectedEvent = event;
  }

  followCentre(): void {
    this.follows = 'centre';
  }

  toggleOwnPosition(): void {
    this.follows = this.follows === 'own position' ? undefined : 'own position';
  }

  dragMap(): void {
    this.follows = undefined;
  }

  moveCentre(position: Position): void {
    this.isSettled = true;
    this.centerLatLng = position;
  }

  toggleMoving(): void {
    this.moveMarkers = !this.moveMarkers;
  }

  locate(position: Position): void {
    this.ownPosition = position;
  }

  /**
   * Makes the game leader's first position the centre, unless she leads the game from afar: random places would lie around
   * her desk. As long as nobody knows where the game is played, that can still turn out.
   */
  settle(isAtGame: boolean | undefined): void {
    if (this.isSettled || !this.ownPosition) return;
    this.isSettled = isAtGame !== undefined;
    const isCentre = this.centerLatLng !== this.start;
    if (isCentre === (isAtGame ?? true)) return;
    this.centerLatLng = isCentre ? this.start : this.ownPosition;
    // Beneath a trigger that is being dragged the map must not move away.
    if (this.moveMarkers) this.follows = this.follows === 'centre' ? undefined : this.follows;
    else if (!isCentre) this.follows = 'centre';
  }

  loseLocation(): void {
    this.locationFindingError = true;
  }
}
