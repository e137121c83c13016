import { readScannedRecord } from '#core/scanned-record.ts';
import type { TriggerCopy } from '#model/content/triggers.ts';

/** The team's trigger that a scanned text names, by its id or as its author's own text, letter for letter. */
export function findScannedTrigger(events: readonly TriggerCopy[], text: string): TriggerCopy | undefined {
  const code = readScannedRecord(text);
  if (code) return events.find(({ _id }) => _id === code.eventId);
  return text ? events.find(({ genericProperties }) => genericProperties.eventCustomQRId === text) : undefined;
}
