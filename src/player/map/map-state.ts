import { makeAutoObservable } from 'mobx';
import { isSamePlace, type Position } from '#core/geometry.ts';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import { isNearAny } from '#model/places/ground.ts';
import { phone } from '#platform/client/phone/phone.ts';
import type { Camera } from './camera.ts';
import type { MapSettings } from './map-settings.ts';

/** Metres of accuracy: a smaller change doesn't show. */
const smallestChangeOfAccuracy = 3;

/** The state of the player's map. Lives as long as the play screen. */
export class MapState {
  /** The map keeps the team in its middle. */
  positionTracking = true;
  /** The map is near, tilted, and turns with the phone. */
  mapCloseUp: boolean;
  /** Degrees. */
  mapRotation = 0;
  /** The direction of the phone in whole degrees; nothing where that isn't known. */
  bearing: number | undefined = undefined;
  /** The last position of the phone, or where a tester has put the team. */
  found: { at: Position; accuracy?: number } | undefined = undefined;
  /** The team has been at the game: on a long way between two places the map goes along. */
  hasArrived = false;
  /** From afar the map shows the team, and not the game. */
  seesItself = false;
  locationFindingError = false;
  /** The player doesn't let the game have positions, or no longer. */
  isRefused = false;
  hideGeolocationError = false;
  /** A tester plays with a position of their own. */
  testDragging = false;
  compassPageOpen = false;
  selectedCompass: string | undefined = undefined;
  /** The target that the compass page has shown last. */
  followedCompass: string | undefined = undefined;
  /** The place at which the team is about to put a trigger. */
  placeableLocationLatLng: Position | undefined = undefined;
  /** The camera of the map, there once the map can be drawn on. */
  camera: Camera | undefined = undefined;
  /** This phone has no graphics for maps: the game goes on without. */
  isUndrawable = false;

  constructor(
    theme: PlayerTheme,
    readonly settings: () => Pick<MapSettings, 'ground' | 'testMode'> = () => ({ testMode: false }),
  ) {
    this.mapCloseUp = theme?.mapOrientation === 'compass';
    makeAutoObservable(this, { settings: false }, { deep: false, autoBind: true });
  }

  /** Where the game is looked at, while the team is too far away to walk there. */
  get farGame(): Position | undefined {
    const { ground, testMode } = this.settings();
    if (!ground || this.testDragging || (this.hasArrived && !testMode)) return undefined;
    const isAway = this.found ? !isNearAny(this.found.at, ground.places) : testMode;
    return isAway ? ground.lookout : undefined;
  }

  /** Where the team shows. Testers who are elsewhere stand at the game, from where they drag their marker. */
  get currentLocation(): Position | undefined {
    return (this.settings().testMode && this.farGame) || this.found?.at;
  }

  /** How many metres the phone may be away from its position. */
  get accuracy(): number | undefined {
    return this.currentLocation === this.found?.at ? this.found?.accuracy : undefined;
  }

  /** Where the team plays: at the game, also while it is still on its way. */
  get playsAt(): Position | undefined {
    return this.farGame ?? this.found?.at;
  }

  /** What the map keeps in its middle while it follows the team: whoever looks at a game from home sees the game first. */
  get followed(): Position | undefined {
    return this.seesItself ? this.currentLocation : this.playsAt;
  }

  /** The team is far from the game, and no tester could drag it there. */
  get isAfar(): boolean {
    return !!this.farGame && !this.settings().testMode;
  }

  /** The map keeps the team itself in its middle. */
  get isAtTeam(): boolean {
    return this.positionTracking && (this.seesItself || !this.isAfar);
  }

  /** Whether the map has all that it waits for but new positions. */
  get isReady(): boolean {
    return !!this.camera || this.isUndrawable;
  }

  attach(camera: Camera | undefined): void {
    this.camera = camera;
  }

  goWithoutMap(): void {
    this.isUndrawable = true;
  }

  /**
   * Takes over a position. A phone that lies still tells one each second: a map that followed by inches never rests.
   */
  locate(position: Position, accuracy?: number): void {
    this.isRefused = false;
    const isStill = !!this.found && isSamePlace(this.found.at, position);
    if (isStill && Math.abs((accuracy ?? 0) - (this.found?.accuracy ?? 0)) < smallestChangeOfAccuracy) return;
    this.found = { at: position, accuracy };
    this.hasArrived ||= isNearAny(position, this.settings().ground?.places ?? []);
  }

  loseLocation(isRefused: boolean): void {
    this.locationFindingError = true;
    this.isRefused ||= isRefused;
  }

  /** Puts the notice of a missing position away: a player who taps on it has read how to allow positions. */
  dismissLocationError(): void {
    this.hideGeolocationError = true;
    phone.retryPosition();
  }

  /** Takes over the phone's direction. Small turns are the trembling of a hand. */
  point(heading: number): void {
    const bearing = Math.round(heading);
    if (Math.abs(bearing - (this.bearing ?? 0)) > 1) this.bearing = bearing;
  }

  rotate(degrees: number): void {
    this.mapRotation = degrees;
  }

  /** Stops following the team: the player looks at another part of the map. */
  lookAround(): void {
    this.positionTracking = false;
  }

  /** Acts on a tap on the position's button: leads back to the team, or from there to the other view. */
  tapPositionButton(): void {
    if (this.isAfar) {
      // From afar there is another place to see: the game.
      this.seesItself = !this.isAtTeam;
      this.positionTracking = true;
      this.mapCloseUp = false;
      this.camera?.resetCenter();
      return;
    }
    if (this.positionTracking && !this.testDragging) {
      this.mapCloseUp = !this.mapCloseUp;
      return;
    }
    this.positionTracking = !this.positionTracking;
    this.camera?.resetCenter();
  }

  tapNorthButton(): void {
    this.positionTracking = false;
    this.camera?.resetNorth();
  }

  startTestDragging(): void {
    // The marker stays under the finger that has just taken it.
    if (this.currentLocation) this.found = { at: this.currentLocation };
    this.testDragging = true;
    this.positionTracking = true;
    this.mapCloseUp = false;
  }

  endTestDragging(): void {
    this.testDragging = false;
    this.positionTracking = true;
  }

  toggleCompass(): void {
    this.compassPageOpen = !this.compassPageOpen;
  }

  selectCompass(eventId: string): void {
    this.selectedCompass = eventId;
  }

  followCompass(eventId: string | undefined): void {
    this.followedCompass = eventId;
  }

  openEventCompass(eventId: string): void {
    this.compassPageOpen = true;
    this.selectedCompass = eventId;
  }

  offerPlace(position: Position): void {
    this.placeableLocationLatLng = position;
  }
}
