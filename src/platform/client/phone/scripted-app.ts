import type { PendingResult } from './types.ts';

/** Moves the phone that `scriptApp` pretends to be. */
export interface AppScript {
  move(latitude: number, longitude: number, accuracy?: number): void;
  losePosition(): void;
  turn(heading: number): void;
  /** Holds a code before the open scanner. */
  showCode(text: string): void;
  /** The next picture or clip; without one the camera app is cancelled. */
  picture?: File;
  pressBack(): void;
  comeBack(pending?: PendingResult): void;
  /** The user leaves the AR world, which tells the app. */
  leaveWorld(): void;
  /** What the page had the phone do: "vibrate 200", "awake", "open https://…" and the like. */
  readonly done: string[];
}

/**
 * Gives a page the app's plugins, played by a script, as `appScript`. It has to run before the page's own scripts, in a
 * browser by `page.addInitScript(scriptApp)`: so nothing outside this function exists for it.
 */
export function scriptApp(system: 'Android' | 'iOS' = 'Android'): AppScript {
  const done: string[] = [];
  const note = (...words: unknown[]) => void done.push(words.join(' '));
  const positions = new Map<number, { found(position: unknown): void; failed(error: object): void }>();
  const headings = new Map<number, (reading: { trueHeading: number }) => void>();
  let watches = 0;
  let heading = 0;
  let isLit = false;
  let toldByWorld: ((object: object) => void) | undefined;
  let scanned: ((error: { code: number; name: string } | null, text?: string) => void) | undefined;
  // The app is ready, and tells everybody who asks, however late.
  const listen = document.addEventListener.bind(document);
  document.addEventListener = (name: string, listener: EventListener) =>
    name === 'deviceready' ? setTimeout(listener) : listen(name, listener);
  const tell = (name: string, more = {}) => document.dispatchEvent(Object.assign(new Event(name), more));

  const script: AppScript = {
    done,
    move(latitude, longitude, accuracy = 5) {
      const coords = {
        latitude,
        longitude,
        accuracy,
        speed: null,
        heading: null,
        altitude: null,
        altitudeAccuracy: null,
      };
      for (const { found } of positions.values()) found({ coords, timestamp: Date.now() });
    },
    losePosition() {
      for (const { failed } of positions.values()) failed({ code: 2 });
    },
    turn(next) {
      heading = next;
      for (const read of headings.values()) read({ trueHeading: next });
    },
    showCode(text) {
      scanned?.(null, text);
      scanned = undefined;
    },
    pressBack: () => void tell('backbutton'),
    comeBack: pendingResult => void tell('resume', { pendingResult }),
    leaveWorld: () => toldByWorld?.({}),
  };

  const capture = (taken: (address: string) => void, failed: (reason: unknown) => void, reason: unknown) =>
    script.picture ? taken(`file:///${script.picture.name}`) : failed(reason);

  const arPlugin = {
    isDeviceSupported: (yes: () => void) => yes(),
    requestAccess: (granted: () => void) => granted(),
    loadARchitectWorld: (
      loaded: () => void,
      _failed: unknown,
      address: string,
      features: string[],
      setting: object,
    ) => {
      note('load', address, features, JSON.stringify(setting));
      loaded();
    },
    setJSONObjectReceivedCallback: (received: typeof toldByWorld) => {
      toldByWorld = received;
    },
    callJavaScript: (statement: string) => note('run', statement),
    close: () => note('close world'),
  };

  Object.assign(globalThis, {
    appScript: script,
    device: { uuid: 'scripted-device', model: 'Scripted phone', platform: system },
    cordova: {
      InAppBrowser: { open: (address: string, target: string) => note('open', address, target) },
      require: () => arPlugin,
    },
    plugins: { insomnia: { keepAwake: () => note('awake'), allowSleepAgain: () => note('asleep') } },
    QRScanner: {
      prepare: (ready: (error: null) => void) => ready(null),
      show: (shown: (status: object) => void) => shown({ lightEnabled: isLit }),
      scan: (end: typeof scanned) => {
        scanned = end;
      },
      getStatus: (told: (status: object) => void) => told({ lightEnabled: isLit }),
      enableLight: () => {
        isLit = true;
      },
      disableLight: () => {
        isLit = false;
      },
      destroy: (end?: () => void) => {
        scanned?.({ code: 6, name: 'SCAN_CANCELED' });
        scanned = undefined;
        end?.();
      },
    },
    resolveLocalFileSystemURL: (address: string, found: (entry: object) => void, failed: (reason: unknown) => void) => {
      const { picture } = script;
      if (picture && address.endsWith(picture.name)) found({ file: (opened: (file: File) => void) => opened(picture) });
      else failed({ code: 1 });
    },
  });
  const parts = {
    geolocation: {
      watchPosition: (found: () => void, failed: () => void) => {
        positions.set(++watches, { found, failed });
        return watches;
      },
      clearWatch: (watch: number) => positions.delete(watch),
    },
    compass: {
      getCurrentHeading: (read: (reading: object) => void) => read({ trueHeading: heading }),
      watchHeading: (read: () => void) => {
        headings.set(++watches, read);
        return watches;
      },
      clearWatch: (watch: number) => headings.delete(watch),
    },
    camera: {
      getPicture: (taken: (address: string) => void, failed: (reason: unknown) => void) =>
        capture(taken, failed, 'Selection cancelled.'),
      cleanup: () => note('clean up'),
    },
    device: {
      capture: {
        captureVideo: (taken: (clips: object[]) => void, failed: (reason: unknown) => void) =>
          capture(fullPath => taken([{ fullPath }]), failed, { code: 3 }),
      },
    },
    vibrate: (milliseconds: number) => note('vibrate', milliseconds),
  };
  for (const [name, value] of Object.entries(parts)) {
    Object.defineProperty(navigator, name, { value, configurable: true });
  }
  return script;
}
