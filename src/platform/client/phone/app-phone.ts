import { appArWorlds } from './app-ar.ts';
import { appCamera } from './app-camera.ts';
import { plugins } from './app-plugins.ts';
import { appScanner } from './app-scanner.ts';
import { browserPhone, openWindow } from './browser-phone.ts';
import type { Phone, Stop } from './types.ts';

function listen(event: string, listener: (event: Event) => void): Stop {
  document.addEventListener(event, listener);
  return () => document.removeEventListener(event, listener);
}

/** The app from the stores: a web view with plugins. What they lack, the web view has. */
export function appPhone(): Phone {
  const web = browserPhone();
  const isIphone = () => plugins().device?.platform === 'iOS';
  const open = (address: string, target: '_system' | '_blank', options: string) => {
    const browser = plugins().cordova?.InAppBrowser;
    if (browser) browser.open(address, target, options);
    else openWindow(address);
  };
  return {
    isApp: true,
    get system() {
      const platform = plugins().device?.platform;
      return platform === 'Android' || platform === 'iOS' ? platform : web.system;
    },
    get device() {
      const { device } = plugins();
      return device && { id: device.uuid, model: device.model };
    },
    ready: new Promise(resolve => {
      listen('deviceready', () => resolve());
    }),
    scanner: appScanner,
    camera: appCamera(isIphone),
    get arWorlds() {
      return appArWorlds();
    },
    compass: {
      heading: () =>
        new Promise((read, failed) => {
          const { compass } = plugins().navigator;
          if (compass) compass.getCurrentHeading(({ trueHeading }) => read(trueHeading), failed);
          else failed(new Error('The phone has no compass'));
        }),
      watch(turned, failed) {
        const { compass } = plugins().navigator;
        const options = isIphone() ? { filter: 1 } : { frequency: 70 };
        const watch = compass?.watchHeading(({ trueHeading }) => turned(trueHeading), failed, options);
        if (!compass) failed();
        return () => compass?.clearWatch(watch);
      },
    },
    watchPosition: web.watchPosition,
    retryPosition: web.retryPosition,
    onResume: listener => listen('resume', () => listener()),
    onBack,
    vibrate: milliseconds => void navigator.vibrate?.(milliseconds),
    keepAwake() {
      const insomnia = plugins().plugins?.insomnia;
      if (!insomnia) return web.keepAwake();
      insomnia.keepAwake();
      return () => insomnia.allowSleepAgain();
    },
    openOutside: address => open(address, '_system', 'location=yes'),
    openOver: address => open(address, '_blank', 'location=yes,footer=yes,toolbar=yes'),
    get share() {
      return web.share;
    },
    async allowNotices(appId) {
      const notices = plugins().plugins?.OneSignal;
      if (!notices) return false;
      if ('initialize' in notices) {
        notices.initialize(appId);
        return notices.Notifications.requestPermission();
      }
      notices.setAppId(appId);
      return new Promise(answered => notices.promptForPushNotificationsWithUserResponse(answered));
    },
    get shrinkForKeyboard() {
      return isIphone() ? shrinkForKeyboard : undefined;
    },
  };
}

const backListeners: { listener: () => void }[] = [];
const pressed = (event: Event) => {
  event.preventDefault();
  backListeners.at(-1)?.listener();
};

function onBack(listener: () => void): Stop {
  const entry = { listener };
  backListeners.push(entry);
  document.addEventListener('backbutton', pressed);
  return () => {
    const place = backListeners.indexOf(entry);
    if (place >= 0) backListeners.splice(place, 1);
    // The back button closes the app only while nobody listens to it.
    if (!backListeners.length) document.removeEventListener('backbutton', pressed);
  };
}

function shrinkForKeyboard(shown: () => void): void {
  const { Keyboard } = plugins();
  Keyboard?.shrinkView(true);
  Keyboard?.hideFormAccessoryBar(false);
  window.addEventListener('keyboardDidShow', shown);
}
