import type { Point } from '#core/image-targets/homography.ts';
import { CameraFeed, type CameraWish } from './cameras.ts';
import type { Answer, Question } from './tracking.worker.ts';

/** Pixels of a frame's longer side: larger frames take longer to look through and tell hardly more. */
const longestSide = 480;

/** Milliseconds after which a file that didn't come is asked for again. */
const beforeRetry = 3000;

export interface Sight {
  /** The corners of the found picture, in pixels of the frame. */
  corners: readonly Point[];
  frame: { width: number; height: number };
  /** Width by height of the picture that was found. */
  trackerRatio: number;
}

interface Listener {
  /** Called when the first frame has been looked through. */
  onReady(): void;
  /** Called for every frame; with nothing while the picture isn't there. */
  onFrame(sight: Sight | undefined): void;
}

/** Finds a stored picture in the frames of the camera. */
export class ImageTracking {
  readonly #video: HTMLVideoElement;
  readonly #feed: CameraFeed;
  readonly #listener: Listener;
  readonly #worker = new Worker(new URL('./tracking.worker.ts', import.meta.url), { type: 'module' });
  readonly #canvas = document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  #isStopped = false;
  #isNewCamera = true;

  constructor(video: HTMLVideoElement, listener: Listener) {
    this.#video = video;
    this.#feed = new CameraFeed(video);
    this.#listener = listener;
  }

  /** Fails when the file of the picture can't be loaded. A camera that doesn't open may be switched for another one. */
  async start(imageTargetSrc: string, camera: CameraWish): Promise<void> {
    this.#feed.open(camera).catch(error => console.warn(error));
    const size = await this.#load(imageTargetSrc);
    let isReady = false;
    while (!this.#isStopped) {
      const frame = this.#frame();
      if (frame) {
        const isFromNewCamera = this.#isNewCamera;
        this.#isNewCamera = false;
        const answer = await this.#ask({ frame, isFromNewCamera }, [frame.data.buffer]);
        if (this.#isStopped) return;
        if (this.#isNewCamera) continue;
        if (!isReady) this.#listener.onReady();
        isReady = true;
        const corners = 'corners' in answer ? answer.corners : undefined;
        const { width, height } = frame;
        this.#listener.onFrame(
          corners && { corners, frame: { width, height }, trackerRatio: size.width / size.height },
        );
      }
      await new Promise(requestAnimationFrame);
    }
  }

  async switchDevice(camera: CameraWish): Promise<void> {
    this.#isNewCamera = true;
    await this.#feed.open(camera);
  }

  get currentDevice(): MediaTrackSettings | undefined {
    return this.#feed.settings;
  }

  stop(): void {
    this.#isStopped = true;
    this.#feed.close();
    this.#worker.terminate();
  }

  async #load(address: string) {
    const loaded = await this.#ask({ file: await this.#fetch(address) });
    if (!('size' in loaded)) throw new Error('The image target is of another kind.');
    return loaded.size;
  }

  /** Asks again where the line fails: players stand before the picture by then. */
  async #fetch(address: string): Promise<Uint8Array<ArrayBuffer>> {
    const answer = await fetch(address).catch(() => undefined);
    if (answer && !answer.ok) throw new Error(`The image target can't be fetched (${answer.status}).`);
    const file = await answer?.arrayBuffer().catch(() => undefined);
    if (file) return new Uint8Array(file);
    await new Promise(resolve => setTimeout(resolve, beforeRetry));
    if (this.#isStopped) throw new Error('The scene was closed.');
    return this.#fetch(address);
  }

  #ask(question: Question, handedOver: Transferable[] = []): Promise<Answer> {
    return new Promise((resolve, reject) => {
      this.#worker.onmessage = ({ data }: MessageEvent<Answer>) => resolve(data);
      this.#worker.onerror = ({ message }) => reject(new Error(message));
      this.#worker.postMessage(question, handedOver);
    });
  }

  /** The present frame of the camera; nothing while it is being switched. */
  #frame(): ImageData | undefined {
    const { videoWidth, videoHeight, readyState } = this.#video;
    if (!this.#canvas || !videoWidth || readyState < HTMLMediaElement.HAVE_CURRENT_DATA) return undefined;
    const scale = Math.min(1, longestSide / Math.max(videoWidth, videoHeight));
    const [width, height] = [Math.round(videoWidth * scale), Math.round(videoHeight * scale)];
    const { canvas } = this.#canvas;
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    this.#canvas.drawImage(this.#video, 0, 0, width, height);
    return this.#canvas.getImageData(0, 0, width, height);
  }
}
