import { i18n } from '#core/i18n/i18n.ts';

/** The size of a chosen picture in pixels. Fails with words for whoever chose it. */
export async function pictureSize(file: File): Promise<{ width: number; height: number }> {
  const address = URL.createObjectURL(file);
  try {
    const picture = new Image();
    // The size of a large picture is known long before it is decoded.
    await new Promise((resolve, reject) => {
      picture.onload = resolve;
      picture.onerror = () => reject(new Error(i18n.__('admin_image_unreadable')));
      picture.src = address;
    });
    return { width: picture.naturalWidth, height: picture.naturalHeight };
  } finally {
    URL.revokeObjectURL(address);
  }
}
