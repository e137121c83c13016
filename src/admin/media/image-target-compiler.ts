import type { ImageTarget } from '#core/image-targets/target.ts';
import { readTargetFile } from '#core/image-targets/target-file.ts';
import { uploadARImage } from '#model/content/author-uploads.ts';
import { sendFile } from '#platform/client/upload.ts';
import { Failure } from '#platform/shared/failures.ts';
import { randomId } from '#platform/shared/ids.ts';
import { evaluate_quality, type TrackingPoints } from './tracking-quality.ts';

async function download(address: string, isFresh: boolean): Promise<Blob> {
  // Files that lie on this server have an address without a host.
  const url = new URL(address, document.baseURI);
  if (isFresh) url.searchParams.set('hash', randomId(8));
  const answer = await fetch(url);
  if (!answer.ok) throw new Failure(answer.status, 'The file can’t be fetched');
  return answer.blob();
}

/** The pixels of a chosen picture, or of the stored one at an address. */
async function loadImage(picture: File | string): Promise<ImageData> {
  const bitmap = await createImageBitmap(typeof picture === 'string' ? await download(picture, true) : picture);
  const { width, height } = bitmap;
  const canvas = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d');
  if (!canvas) throw new Error('This browser can’t read pictures.');
  canvas.drawImage(bitmap, 0, 0);
  bitmap.close();
  return canvas.getImageData(0, 0, width, height);
}

/** The image targets of pictures, in one file. */
function compiled(pictures: readonly ImageData[]): Promise<Uint8Array<ArrayBuffer>> {
  const worker = new Worker(new URL('./compiling.worker.ts', import.meta.url), { type: 'module' });
  return new Promise<Uint8Array<ArrayBuffer>>((resolve, reject) => {
    worker.onmessage = ({ data }) => resolve(data);
    worker.onerror = ({ message }) => reject(new Error(message));
    worker.postMessage(pictures);
  }).finally(() => worker.terminate());
}

const upload = (bytes: Uint8Array<ArrayBuffer>, fileName: string): Promise<string> =>
  sendFile(uploadARImage, { type: 'mindFile' }, new File([bytes], `${fileName}.mind`, { type: 'text/mind' }));

/** Makes one image target of these pictures and stores it. The size is that of the last picture. */
async function compileFiles(pictures: readonly (File | string)[], fileName: string) {
  const loaded: ImageData[] = [];
  for (const picture of pictures) loaded.push(await loadImage(picture));
  const { width = 0, height = 0 } = loaded.at(-1) ?? {};
  return { mindFileUrl: await upload(await compiled(loaded), fileName), width, height };
}

const loadMindFile = async (address: string): Promise<readonly ImageTarget[]> =>
  readTargetFile(new Uint8Array(await (await download(address, false)).arrayBuffer()));

/** The points from which the stars are computed, in whole pixels. */
function getPoints({ trackingData: [level] }: Pick<ImageTarget, 'trackingData'>): TrackingPoints {
  if (!level) throw new Error('The image target is empty.');
  const points = level.points.map(({ x, y }) => ({ x: Math.round(x), y: Math.round(y) }));
  return { points, width: level.width, height: level.height };
}

/**
 * Compiles a tracker's picture into an image target, stores that and rates it. The stars are those of the file as
 * phones will read it.
 */
export async function compileTracker(picture: File | string, trackerId: string) {
  const stored = await compileFiles([picture], trackerId);
  const [target] = await loadMindFile(stored.mindFileUrl);
  if (!target) throw new Error('The image target can’t be read back.');
  return { ...stored, rating: evaluate_quality(getPoints(target)) };
}
