import type { FileInfo } from '../content/media.ts';

/** The record of a stored photo or video: its folder and what stands on either side of it in the address. */
export function fileInfoAt(address: string, subDirectory: string): FileInfo {
  const [baseUrl = ''] = address.split(subDirectory, 1);
  return { subDirectory, path: address.slice(baseUrl.length), baseUrl, url: address };
}
