import { isRecord } from '#platform/shared/filters.ts';

/** The record in one of the system's own codes; nothing for any other text. */
export function readScannedRecord(scanned: string): Record<string, unknown> | undefined {
  try {
    const code: unknown = JSON.parse(scanned);
    return isRecord(code) ? code : undefined;
  } catch {
    return undefined;
  }
}
