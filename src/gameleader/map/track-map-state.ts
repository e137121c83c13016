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
  firstPosition: Position | undefined = undefined;
  /** Whether the game leader began where the game is played, as far as that is known. */
  isAtGame: boolean | undefined = undefined;
  /** Where the game leader has put the centre. */
  chosenCentre: Position | undefined = undefined;
  locationFindingError = false;

  constructor(readonly start: Position) {
    makeAutoObservable(this, {}, { deep: false, autoBind: true });
  }

  /**
   * The place to which the centre's button leads, and around which random triggers are placed. It is the game leader's first
   * position, unless she leads the game from afar: they would lie around her desk.
   */
  get centerLatLng(): Position {
    return this.chosenCentre ?? (this.isAtGame ? this.firstPosition : undefined) ?? this.start;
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
    this.chosenCentre = position;
  }

  toggleMoving(): void {
    this.moveMarkers = !this.moveMarkers;
  }

  locate(position: Position): void {
    this.ownPosition = position;
    this.firstPosition ??= position;
  }

  /** Takes over what is known by now: teams may come later than the game leader, and elsewhere. */
  settle(isAtGame: boolean): void {
    const isFirst = this.isAtGame === undefined;
    const before = this.centerLatLng;
    this.isAtGame = isAtGame;
    if (this.centerLatLng === before) return;
    // Beneath a trigger that is being dragged the map must not move away.
    if (this.moveMarkers) this.follows = this.follows === 'centre' ? undefined : this.follows;
    else if (isFirst) this.follows = 'centre';
  }

  loseLocation(): void {
    this.locationFindingError = true;
  }
}
