import { openAfterCall } from '#platform/client/phone/taken-camera.ts';
import type { Stop } from '#platform/client/phone/types.ts';

const size = { min: 320, ideal: 960, max: 1280 };

/** The camera named; without one, or when it has gone, one on this side of the phone. */
export interface CameraWish {
  facingMode: 'environment' | 'user';
  deviceId?: string;
}

export async function openCamera({ facingMode, deviceId }: CameraWish): Promise<MediaStream> {
  const open = (camera: MediaTrackConstraints) =>
    navigator.mediaDevices.getUserMedia({ audio: false, video: { ...camera, width: size } });
  if (!deviceId) return open({ facingMode });
  try {
    return await open({ deviceId: { exact: deviceId } });
  } catch (error) {
    const hasGone = error instanceof Error && ['OverconstrainedError', 'NotFoundError'].includes(error.name);
    if (hasGone) return open({ facingMode });
    throw error;
  }
}

export interface Camera {
  deviceId: string;
  /** The side to which the camera looks, where the browser tells. */
  facingMode?: string;
}

export interface Cameras {
  list: readonly Camera[];
  /** The camera to begin with; without it the browser chooses. */
  chosen?: string;
}

const end = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop();
};

/** Asks for the camera, then tries each that the phone has. Fails when the player doesn't allow it. */
export async function findCameras(): Promise<Cameras> {
  const { mediaDevices } = navigator;
  if (!mediaDevices) throw new Error('This browser offers no camera.');
  end(await mediaDevices.getUserMedia({ video: { facingMode: 'environment' } }));
  const found = (await mediaDevices.enumerateDevices()).filter(({ kind }) => kind === 'videoinput');
  const list: Camera[] = [];
  // One after another: phones open one camera at a time.
  for (const { deviceId } of found) {
    const stream = await mediaDevices.getUserMedia({ video: { deviceId: { exact: deviceId } } }).catch(() => undefined);
    // Another app may hold this camera.
    if (!stream) continue;
    list.push({ deviceId, facingMode: stream.getVideoTracks()[0]?.getSettings().facingMode });
    end(stream);
  }
  if (!list.length) throw new Error('No camera can be opened.');
  // Where there are many, the last one is the plain one at the back.
  return { list, chosen: found.length > 2 ? list.at(-1)?.deviceId : undefined };
}

/** Shows a camera in a video element, from which it is taken when another one follows. */
export class CameraFeed {
  readonly #video: HTMLVideoElement;
  #wanted: CameraWish | undefined;
  #stopFollowing?: Stop;

  constructor(video: HTMLVideoElement) {
    this.#video = video;
  }

  /** Ends when there is a picture. */
  async open(wish: CameraWish): Promise<void> {
    this.close();
    this.#wanted = wish;
    await this.#film(wish);
  }

  async #film(wish: CameraWish): Promise<void> {
    const stream = await openCamera(wish);
    // The view was closed, or the camera switched, while the player was being asked.
    if (this.#wanted !== wish) return end(stream);
    this.#stopFollowing?.();
    this.#stopFollowing = openAfterCall(stream.getVideoTracks()[0], () => this.#film(wish));
    this.#video.srcObject = stream;
    await this.#video.play();
  }

  close(): void {
    this.#wanted = undefined;
    this.#stopFollowing?.();
    const { srcObject } = this.#video;
    if (srcObject instanceof MediaStream) end(srcObject);
    this.#video.srcObject = null;
  }

  get settings(): MediaTrackSettings | undefined {
    const { srcObject } = this.#video;
    return srcObject instanceof MediaStream ? srcObject.getVideoTracks()[0]?.getSettings() : undefined;
  }
}
