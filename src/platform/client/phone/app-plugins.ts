type Told<T = unknown> = (value: T) => void;

interface ScannerStatus {
  lightEnabled: boolean;
}
export interface ScannerError {
  code?: number;
  name?: string;
}

interface Reading {
  trueHeading?: number;
}

/** The plugin for AR, which the page has to ask for by its name. */
export interface ArPlugin {
  isDeviceSupported(yes: () => void, no: Told, features: readonly string[]): void;
  requestAccess(granted: () => void, refused: Told, features: readonly string[]): void;
  openAppSettings(): void;
  loadARchitectWorld(
    loaded: () => void,
    failed: Told,
    address: string,
    features: readonly string[],
    configuration: Record<string, unknown>,
  ): void;
  setJSONObjectReceivedCallback(received: Told): void;
  callJavaScript(statement: string): void;
  close(): void;
}

/** The plugin for push notifications. */
interface Notices {
  initialize(appId: string): void;
  Notifications: { requestPermission(): Promise<boolean> };
}
/** The same plugin in apps built before its fifth version. */
interface OlderNotices {
  setAppId(id: string): void;
  promptForPushNotificationsWithUserResponse(done: Told<boolean>): void;
}

/** What the app's plugins put into the page, as far as the phone uses it. A plugin may be missing. */
export interface Plugins {
  device?: { uuid: string; model: string; platform: string };
  cordova?: {
    /** Fails for a plugin that the app lacks. */
    require?(name: string): unknown;
    InAppBrowser?: { open(address: string, target: '_system' | '_blank', options: string): unknown };
  };
  QRScanner?: {
    prepare(done: (error: ScannerError | null) => void): void;
    show(done: Told<ScannerStatus | undefined>): void;
    scan(done: (error: ScannerError | null, text?: string) => void): void;
    getStatus(done: Told<ScannerStatus>): void;
    enableLight(): void;
    disableLight(): void;
    destroy(done?: Told): void;
  };
  plugins?: {
    insomnia?: { keepAwake(): void; allowSleepAgain(): void };
    OneSignal?: Notices | OlderNotices;
  };
  Keyboard?: { shrinkView(shrinks: boolean): void; hideFormAccessoryBar(hidden: boolean): void };
  resolveLocalFileSystemURL?(
    address: string,
    found: (entry: { file(opened: Told<File>, failed: Told): void }) => void,
    failed: Told,
  ): void;
  navigator: {
    compass?: {
      getCurrentHeading(read: Told<Reading>, failed: Told): void;
      watchHeading(read: Told<Reading>, failed: Told, options: { frequency: number } | { filter: number }): unknown;
      clearWatch(watch: unknown): void;
    };
    camera?: {
      getPicture(taken: Told<string>, failed: Told, options: Record<string, unknown>): void;
      cleanup(done: Told, failed: Told): void;
    };
    device?: {
      capture?: {
        captureVideo(
          taken: Told<{ fullPath: string }[]>,
          failed: Told,
          options: { limit: number; duration: number; quality: 0 | 1 },
        ): void;
      };
    };
  };
}

/** Read anew each time: plugins come into the page after its scripts have started. */
export const plugins = (): Plugins => globalThis as unknown as Plugins;
