import { readLoginCode } from '#core/login-code.ts';
import { readScannedRecord } from '#core/scanned-record.ts';
import type { ArOverlay } from '#model/content/media.ts';

/** AR content as its author's test code holds it: with the file of its tracker. */
export type ArTestObject = ArOverlay & { mindFileUrl?: string };

/** The AR content in a scanned code. A code that signs people in is never read as AR content. */
export function readArTest(scanned: string): ArTestObject | undefined {
  if (readLoginCode(scanned)) return undefined;
  const code = readScannedRecord(scanned);
  if (!code) return undefined;
  const { augmentationType, augmentationUrl, arItemId, arItemName, mindFileUrl } = code;
  const isKnown = augmentationType === 'geo' || (augmentationType === 'image' && arItemId);
  if (!isKnown || typeof augmentationUrl !== 'string') return undefined;
  const text = (value: unknown) => (value === undefined ? undefined : String(value));
  return {
    augmentationType,
    augmentationUrl,
    arItemId: text(arItemId),
    arItemName: text(arItemName),
    mindFileUrl: text(mindFileUrl),
  };
}
