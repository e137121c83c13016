import { decode, encode } from '@msgpack/msgpack';
import { isRecord } from '#platform/shared/filters.ts';
import type { ImageTarget } from './target.ts';

/** The version of the file: others hold something else. */
const version = 2;

/** The file that phones load to recognise these pictures. */
export const writeTargetFile = (targets: readonly ImageTarget[]): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(encode({ v: version, dataList: targets }, { forceFloat32: true }));

const isTarget = (value: unknown): value is ImageTarget =>
  isRecord(value) &&
  isRecord(value.targetImage) &&
  [value.trackingData, value.matchingData].every(levels => Array.isArray(levels) && levels.length > 0);

/** The image targets in a file; nothing when it is of another version or isn't one at all. */
export function readTargetFile(file: Uint8Array): readonly ImageTarget[] {
  let content: unknown;
  try {
    content = decode(file);
  } catch {
    return [];
  }
  if (!isRecord(content) || content.v !== version || !Array.isArray(content.dataList)) return [];
  return content.dataList.filter(isTarget);
}
