import { uploadKinds } from '#model/play/upload-kinds.ts';
import { fittedSize } from '../images.ts';

const longestSide = 1440;
const quality = 0.7;

async function drawn(photo: File): Promise<Blob | null> {
  const address = URL.createObjectURL(photo);
  try {
    // Unlike a bitmap, an image element is turned as the camera was held, in every browser.
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    const canvas = document.createElement('canvas');
    [canvas.width, canvas.height] = fittedSize(picture.width, picture.height, longestSide, longestSide);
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

/** A photo small enough for thin lines. One that is small already, or that moves, stays as it is. */
export async function shrinkPhoto(photo: File): Promise<File> {
  if (photo.type === 'image/gif') return photo;
  // A photo that this browser can't read goes to the storage as it is, which takes it or not.
  const small = await drawn(photo).catch(() => null);
  const isTaken = uploadKinds.photo.types?.includes(photo.type);
  if (!small || (isTaken && small.size >= photo.size)) return photo;
  return new File([small], photo.name.replace(/(\.[^.]*)?$/, '.jpg'), { type: small.type });
}
