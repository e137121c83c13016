import { plugins } from './app-plugins.ts';
import type { Camera, PendingResult } from './types.ts';

// The camera plugin's numbers for a file address, JPEG, still pictures, and where they come from.
const fileAddress = 1;
const jpeg = 0;
const stillPicture = 0;
const sources = { gallery: 0, camera: 1 };

/** The app's pictures are small enough for thin lines. */
const pictureSettings = {
  quality: 50,
  targetWidth: 1440,
  targetHeight: 1440,
  destinationType: fileAddress,
  encodingType: jpeg,
  mediaType: stillPicture,
  allowEdit: false,
  correctOrientation: true,
};

export function appCamera(isIphone: () => boolean): Camera {
  let pending: PendingResult | undefined;
  // The result of a camera app comes as soon as this app runs again, long before the screen that can use it.
  document.addEventListener('resume', event => {
    pending = (event as Event & { pendingResult?: PendingResult }).pendingResult ?? pending;
  });
  return {
    takePicture: from =>
      new Promise((taken, failed) => {
        const { camera } = plugins().navigator;
        if (!camera) return failed('The app has no camera');
        camera.getPicture(taken, failed, { ...pictureSettings, sourceType: sources[from] });
      }),
    recordVideo: ({ seconds, highQuality }) =>
      new Promise((taken, failed) => {
        const capture = plugins().navigator.device?.capture;
        if (!capture) return failed('The app has no video recorder');
        const settings = { limit: 1, duration: seconds, quality: highQuality ? 1 : 0 } as const;
        capture.captureVideo(
          ([clip]) => {
            const path = clip?.fullPath ?? '';
            taken(isIphone() && !path.includes('file://') ? `file://${path}` : path);
          },
          failed,
          settings,
        );
      }),
    openFile: address =>
      new Promise((opened, failed) => {
        const resolve = plugins().resolveLocalFileSystemURL;
        if (!resolve) return failed('The app opens no files');
        resolve(address, entry => entry.file(opened, failed), failed);
      }),
    cleanUp() {
      const ignore = () => {};
      plugins().navigator.camera?.cleanup(ignore, ignore);
    },
    takePendingResult() {
      const taken = pending;
      pending = undefined;
      return taken;
    },
  };
}
