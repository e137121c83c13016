/** Bytes from which on a picture is worth the work. */
const heavy = 500_000;

/**
 * A photo that was saved as PNG is several times as heavy as it need be, and each player's phone loads it, wherever that
 * is: it becomes a JPEG. Drawings stay as they are, and so does whatever is transparent.
 */
export async function lighterPhoto(picture: File): Promise<File> {
  if (picture.type !== 'image/png' || picture.size < heavy) return picture;
  const bitmap = await createImageBitmap(picture);
  const { width, height } = bitmap;
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const pencil = canvas.getContext('2d', { willReadFrequently: true });
  if (!pencil) return picture;
  pencil.drawImage(bitmap, 0, 0);
  bitmap.close();
  const { data } = pencil.getImageData(0, 0, width, height);
  for (let alpha = 3; alpha < data.length; alpha += 4) if (data[alpha] !== 255) return picture;
  const photo = await new Promise<Blob | null>(made => canvas.toBlob(made, 'image/jpeg'));
  const isLighter = photo && photo.size < picture.size / 3;
  return isLighter ? new File([photo], picture.name.replace(/(\.[^.]*)?$/, '.jpg'), { type: photo.type }) : picture;
}
