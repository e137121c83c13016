import { resizeImage } from './images.ts';

/** A chosen picture, made small enough for its purpose before it is sent. Fails when the file is none. */
export async function scaledPicture(file: File, maxWidth: number, maxHeight: number): Promise<File> {
  const address = URL.createObjectURL(file);
  try {
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    return resizeImage(file, picture, maxWidth, maxHeight);
  } finally {
    URL.revokeObjectURL(address);
  }
}
