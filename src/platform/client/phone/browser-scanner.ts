import { loadPatiently } from '../load-patiently.ts';
import { openAfterCall } from './taken-camera.ts';
import type { Scanner, Stop } from './types.ts';

interface Detector {
  detect(image: HTMLVideoElement): Promise<{ rawValue: string }[]>;
}
type DetectorClass = (new (options: {
  formats: ['qr_code'];
}) => Detector) & {
  getSupportedFormats(): Promise<readonly string[]>;
};

/** The browser's own reader of codes; else one that is loaded. */
async function findReader(isWanted: boolean): Promise<DetectorClass> {
  const { BarcodeDetector: own } = globalThis as { BarcodeDetector?: DetectorClass };
  const formats = (await own?.getSupportedFormats().catch(() => [])) ?? [];
  if (own && formats.includes('qr_code')) return own;
  return (await loadPatiently(() => import('qr/decode.js'), { isWanted: () => isWanted })).BarcodeDetector;
}

const pause = () => new Promise(resolve => setTimeout(resolve, 100));

/** Reads codes from the camera's picture, which lies behind everything on the page. */
export function browserScanner(): Scanner {
  let present: { video: HTMLVideoElement; track?: MediaStreamTrack; stopFollowing?: Stop } | undefined;

  const film = async (scanned: NonNullable<typeof present>) => {
    const wanted = { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } };
    const stream = await navigator.mediaDevices.getUserMedia({ video: wanted });
    const [track] = stream.getVideoTracks();
    // The scanner was closed while the player was being asked.
    if (scanned !== present) return track?.stop();
    scanned.track = track;
    scanned.stopFollowing?.();
    scanned.stopFollowing = openAfterCall(track, () => film(scanned));
    scanned.video.srcObject = stream;
    await scanned.video.play();
  };

  const close = async () => {
    present?.stopFollowing?.();
    present?.track?.stop();
    present?.video.remove();
    present = undefined;
  };

  return {
    prepare: () => void findReader(false),
    async open() {
      await close();
      const video = document.createElement('video');
      video.playsInline = true;
      video.muted = true;
      video.style.cssText = 'position:fixed;inset:0;width:100%;height:100%;object-fit:cover;z-index:-1';
      document.body.prepend(video);
      present = { video };
      try {
        await film(present);
      } catch (error) {
        await close();
        throw error;
      }
    },
    async scan() {
      const scanned = present;
      const Reader = await findReader(true);
      const detector = new Reader({ formats: ['qr_code'] });
      while (scanned && scanned === present) {
        // A camera that opens anew has no picture at first.
        const hasPicture = scanned.video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA;
        const [code] = hasPicture ? await detector.detect(scanned.video) : [];
        if (code?.rawValue && scanned === present) return code.rawValue;
        await pause();
      }
      return undefined;
    },
    async switchLight() {
      const track = present?.track;
      const isOn = !(track?.getSettings() as { torch?: boolean } | undefined)?.torch;
      const torch = { advanced: [{ torch: isOn } as MediaTrackConstraintSet] };
      // A camera without a lamp refuses, and stays dark.
      return (
        track?.applyConstraints(torch).then(
          () => isOn,
          () => false,
        ) ?? false
      );
    },
    close,
  };
}
