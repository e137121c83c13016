import { globals } from '#core/globals.ts';
import { randomId } from '#platform/shared/ids.ts';

/** The content of a data address. */
export function dataURLToBlob(address: string): Blob {
  const comma = address.indexOf(',');
  const [type = '', ...parameters] = address.slice(address.indexOf(':') + 1, comma).split(';');
  const data = address.slice(comma + 1);
  if (!parameters.includes('base64')) return new Blob([data], { type });
  const characters = atob(data);
  const bytes = new Uint8Array(characters.length);
  for (let i = 0; i < bytes.length; i++) bytes[i] = characters.charCodeAt(i);
  return new Blob([bytes], { type });
}

export function srcToFile(address: string, name: string): File {
  const blob = dataURLToBlob(address);
  return new File([blob], name, { type: blob.type });
}

/** The size at which a picture fits its bounds. Its longer side decides alone, and nothing is enlarged. */
export function fittedSize(width: number, height: number, maxWidth: number, maxHeight: number): [number, number] {
  if (width > height && width > maxWidth) return [maxWidth, Math.floor((height * maxWidth) / width)];
  if (width <= height && height > maxHeight) return [Math.floor((width * maxHeight) / height), maxHeight];
  return [width, height];
}

/** Shrinks a chosen picture before its upload. `picture` is the file, loaded. */
export function resizeImage(file: File, picture: HTMLImageElement, maxWidth: number, maxHeight: number): File {
  const [width, height] = fittedSize(picture.width, picture.height, maxWidth, maxHeight);
  // Browsers write no GIF: one that fits keeps its bytes, and with them its animation.
  if (file.type === 'image/gif' && width === picture.width) return file;
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  canvas.getContext('2d')?.drawImage(picture, 0, 0, width, height);
  return new File([dataURLToBlob(canvas.toDataURL(file.type))], file.name, { type: file.type });
}

/** Measures a stored picture; one that can't be measured counts as a small square. */
export async function getImageSize<Id = undefined>(address: string, id?: Id) {
  // Files that lie on this server have an address without a host.
  const url = new URL(address, document.baseURI);
  // Asks anew each time: the picture may have been replaced under its address.
  url.searchParams.set('hash', randomId(8));
  const answer = await fetch(url);
  if (answer.status !== 200) throw new Error(`The picture can't be fetched (${answer.status}).`);
  const size = await measured(await answer.blob()).catch((): [number, number] => [
    globals.IMG_SIZE_MAX,
    globals.IMG_SIZE_MAX,
  ]);
  return { size, id };
}

async function measured(picture: Blob): Promise<[number, number]> {
  const { width, height } = await createImageBitmap(picture);
  return [width, height];
}

/** The width, height and aspect ratio of the picture at an address. */
export async function calculateDimensions(address: string) {
  const picture = new Image();
  picture.src = address;
  await picture.decode();
  const { naturalWidth: width, naturalHeight: height } = picture;
  return { width, height, aspectRatio: Math.round((width / height) * 1000) / 1000 };
}
