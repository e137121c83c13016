import { resizeImage } from './images.ts';

/** A chosen picture in a smaller size, as it is sent. Fails when the file is no picture. */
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
