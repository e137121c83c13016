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
  /** The game leader's first position has had its effect on the centre. */
  isSettled = false;
  locationFindingError = false;

  /** `centerLatLng` is the place to which the centre's button leads, and around which random triggers are placed. */
  constructor(public centerLatLng: Position) {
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
    this.centerLatLng = position;
  }

  toggleMoving(): void {
    this.moveMarkers = !this.moveMarkers;
  }

  locate(position: Position): void {
    this.ownPosition = position;
  }

  /**
   * Makes the game leader's first position the centre, unless she leads the game from afar: random places would lie
   * around her desk.
   */
  settle(isAtGame: boolean): void {
    if (this.isSettled || !this.ownPosition) return;
    this.isSettled = true;
    if (!isAtGame) return;
    this.centerLatLng = this.ownPosition;
    if (!this.moveMarkers) this.follows = 'centre';
    // Beneath a trigger that is being dragged the map must not move away.
    else if (this.follows === 'centre') this.follows = undefined;
  }

  loseLocation(): void {
    this.locationFindingError = true;
  }
}
