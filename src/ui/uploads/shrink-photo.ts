import { Failure } from '#platform/shared/failures.ts';
import { fittedSize } from '../images.ts';

/** The longest side, by how often the line has broken in the middle of the photo: a smaller one arrives. */
const longestSides = [1440, 1440, 1024, 1024, 720, 720, 480];
const quality = 0.7;

async function drawn(photo: File, side: number): Promise<Blob | null> {
  const address = URL.createObjectURL(photo);
  try {
    // Unlike a bitmap, an image element is turned as the camera was held, in every browser.
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    const canvas = document.createElement('canvas');
    [canvas.width, canvas.height] = fittedSize(picture.width, picture.height, side, side);
    const pencil = canvas.getContext('2d');
    if (!pencil) return null;
    // JPEG knows no transparency, so the ground is white.
    pencil.fillStyle = '#fff';
    pencil.fillRect(0, 0, canvas.width, canvas.height);
    pencil.drawImage(picture, 0, 0, canvas.width, canvas.height);
    return await new Promise(made => canvas.toBlob(made, 'image/jpeg', quality));
  } finally {
    URL.revokeObjectURL(address);
  }
}

/** How the files begin that the storage takes as photos, whatever they are called. */
const beginning = /^(\xff\xd8\xff|\x89PNG|GIF8)/;

const isPhoto = async (file: File): Promise<boolean> =>
  beginning.test(String.fromCharCode(...new Uint8Array(await file.slice(0, 4).arrayBuffer())));

/**
 * A photo small enough for thin lines. It is always drawn anew, which leaves out the place where it was taken: others get
 * the file. One that moves stays as it is, and so does one that this browser can't draw.
 */
export async function shrinkPhoto(photo: File, breaks = 0): Promise<File> {
  const isMoving = photo.type === 'image/gif';
  const small = isMoving ? null : await drawn(photo, longestSides[breaks] ?? 480).catch(() => null);
  if (small) return new File([small], photo.name.replace(/(\.[^.]*)?$/, '.jpg'), { type: small.type });
  if (!(await isPhoto(photo))) throw new Failure(415, 'This file is no photo that others could see');
  return photo;
}
