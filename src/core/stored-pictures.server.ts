/** The storage to which pictures move. */
export interface PictureStorage {
  /** Absent while files are kept in a folder. */
  bucket?: string;
  /** Fetches a public file, as anyone could, and stores it readable for all under the key. */
  copyPublicFile(address: string, key: string): Promise<void>;
}

// Imported games name these addresses: the server fetches from the public storage service and from nowhere else.
const storedAddress = /^https:\/\/([a-z0-9-]+)\.s3(?:[.-][a-z0-9-]+)?\.amazonaws\.com\/(.+)$/;

/**
 * Copies a stored picture of another bucket into the system's own and gives its new address. A picture that can't be
 * copied stays where it is, and so does any other address.
 */
export async function moveImageS3(address: string, storage: PictureStorage): Promise<string>;
export async function moveImageS3(address: string | undefined, storage: PictureStorage): Promise<string | undefined>;
export async function moveImageS3(address: string | undefined, storage: PictureStorage) {
  const { bucket } = storage;
  const [, source, key] = storedAddress.exec(address ?? '') ?? [];
  if (!address || !source || !key || !bucket || source === bucket) return address;
  try {
    await storage.copyPublicFile(address, decodeURIComponent(key));
    return address.replace(source, bucket);
  } catch {
    return address;
  }
}
