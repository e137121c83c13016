import { type ArPlugin, plugins } from './app-plugins.ts';
import type { ArWorlds } from './types.ts';

const features = ['image_tracking'];

/** Tablets by model. The AR plugin has two ways to the camera, and the newer one fails on these. */
const oldCameras = ['SM-T580', 'SM-T585'];

const configuration = () => ({
  camera_resolution: 'auto',
  camera_position: 'back',
  ...(oldCameras.includes(plugins().device?.model ?? '') && { camera2_enabled: false }),
});

/** Nothing in an app without the plugin. */
export function appArWorlds(): ArWorlds | undefined {
  let plugin: ArPlugin | undefined;
  try {
    plugin = plugins().cordova?.require?.('com.wikitude.phonegap.WikitudePlugin.WikitudePlugin') as typeof plugin;
  } catch {
    return undefined;
  }
  return (
    plugin && {
      check: () => new Promise((yes, no) => plugin.isDeviceSupported(yes, no, features)),
      allow: () => new Promise((granted, refused) => plugin.requestAccess(granted, refused, features)),
      openSettings: () => plugin.openAppSettings(),
      open: (address, told) =>
        new Promise((loaded, failed) => {
          const load = () => {
            plugin.setJSONObjectReceivedCallback(told);
            loaded();
          };
          plugin.loadARchitectWorld(load, failed, address, features, configuration());
        }),
      run: statement => plugin.callJavaScript(statement),
      close: () => plugin.close(),
    }
  );
}
