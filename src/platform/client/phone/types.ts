/** Ends what the call has begun. */
export type Stop = () => void;

/** A position as browsers give it, in degrees, metres and metres a second. */
export type Position = Pick<GeolocationPosition, 'coords' | 'timestamp'>;

export interface Compass {
  /** Degrees from true north; nothing when the phone knows none. */
  heading(): Promise<number | undefined>;
  watch(turned: (heading: number | undefined) => void, failed: () => void): Stop;
}

export interface Scanner {
  /** Loads what reads codes: the first one may hang out of reach of the server. */
  prepare?(): void;
  /** Asks for the camera and shows its picture behind the page, which has to be transparent there. */
  open(): Promise<void>;
  /** The text of the next code; nothing when the scanner was closed meanwhile. */
  scan(): Promise<string | undefined>;
  /** Switches the lamp and gives whether it is on now. */
  switchLight(): Promise<boolean>;
  close(): Promise<void>;
}

/** Finds pictures with the camera. What then shows over the camera's view is a page of its own: the world. */
export interface ArWorlds {
  /** Fails on phones that can't find pictures. */
  check(): Promise<void>;
  /** Asks for the camera. A refusal fails with a `userDescription`. */
  allow(): Promise<void>;
  /** The phone's own settings of this app. */
  openSettings(): void;
  /** Ends when the world has loaded. `told` hears all that it says until it is closed. */
  open(address: string, told: () => void): Promise<void>;
  /** Runs a script's statement in the open world. */
  run(statement: string): void;
  close(): void;
}

/** The phone's own camera apps. What they fail with is the phone's own value: a text, a number or a record. */
export interface Camera {
  /** Gives the address of the picture's file on the phone. */
  takePicture(from: 'camera' | 'gallery'): Promise<string>;
  /** Gives the address of the clip's file on the phone. */
  recordVideo(options: { seconds: number; highQuality: boolean }): Promise<string>;
  /** The file at such an address, which is not in memory yet: read it with a FileReader before it is sent. */
  openFile(address: string): Promise<File>;
  /** Removes the pictures that the camera has left behind. */
  cleanUp(): void;
  /** The result of a camera app that came while this app was ended, once. Ask at the page's start and in `onResume`. */
  takePendingResult(): PendingResult | undefined;
}

/** What a camera app gave while the phone had ended this app to save memory. */
export interface PendingResult {
  pluginServiceName: string;
  pluginStatus: 'OK' | 'Error';
  /** What `takePicture` would have given or failed with. */
  result: unknown;
}

export interface Phone {
  /** Runs in the app from the stores, not in a browser. */
  readonly isApp: boolean;
  readonly system: 'Android' | 'iOS' | 'other';
  /** What only the app knows of the device. */
  readonly device?: { readonly id: string; readonly model: string };
  /** Ends when all parts of the phone can be used. */
  readonly ready: Promise<void>;
  readonly compass?: Compass;
  readonly camera?: Camera;
  readonly arWorlds?: ArWorlds;
  readonly scanner: Scanner;
  /** `failed` is also told when no position has come in time, or when the person refuses it; the watch goes on. */
  watchPosition(found: (position: Position) => void, failed: (isRefused: boolean) => void, timeoutMs: number): Stop;
  /** Asks again for a position that was refused. */
  retryPosition(): void;
  /** The app comes back from the background. */
  onResume(listener: () => void): Stop;
  /** The listener that came last hears the phone's back button, alone; without any the button does its usual work. */
  onBack(listener: () => void): Stop;
  vibrate(milliseconds: number): void;
  /** Keeps the screen on until it is stopped. */
  keepAwake(): Stop;
  /** Opens an address outside this app, or in another window. */
  openOutside(address: string): void;
  /** Opens an address over this app, or in another window. */
  openOver(address: string): void;
  /** The system's sheet for sharing, where there is one. */
  readonly share?: (what: { title: string; text: string; url: string }) => Promise<void>;
  /** Registers for notices and gives whether the user wants them. */
  readonly allowNotices?: (appId: string) => Promise<boolean>;
  /** Lets the keyboard shrink the page instead of covering it, and tells whenever it has appeared. */
  readonly shrinkForKeyboard?: (shown: () => void) => void;
}
