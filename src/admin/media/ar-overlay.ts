import type { ArOverlay } from '#model/content/media.ts';

/**
 * The overlay that a save hands over: on a tracker, or at a place in the world when there is none. `uploaded` is the
 * address of a new picture. One that stays as it was keeps its fields in their order, which test codes show.
 */
export function overlayOf(
  tracker: { _id: string; name: string } | undefined,
  uploaded: string | undefined,
  existing: ArOverlay | undefined,
): ArOverlay | undefined {
  const augmentationType = tracker ? 'image' : 'geo';
  const isSame = existing?.augmentationType === augmentationType && existing.arItemId === tracker?._id;
  if (isSame && !uploaded) return existing;
  const augmentationUrl = uploaded ?? existing?.augmentationUrl;
  if (!augmentationUrl) return undefined;
  return { ...(tracker && { arItemId: tracker._id, arItemName: tracker.name }), augmentationType, augmentationUrl };
}

interface TrackerFile {
  mindFileUrl?: string;
  trackerImageWidth?: number;
  trackerImageHeight?: number;
}

/** The code by which a phone tries an overlay out; nothing while its tracker has no image target. */
export function testCodeOf(ar: ArOverlay, tracker: TrackerFile | undefined): string | undefined {
  if (!ar.arItemId) return JSON.stringify(ar);
  if (!tracker?.mindFileUrl) return undefined;
  const { mindFileUrl, trackerImageHeight, trackerImageWidth } = tracker;
  return JSON.stringify({ ...ar, mindFileUrl, trackerImageHeight, trackerImageWidth });
}
