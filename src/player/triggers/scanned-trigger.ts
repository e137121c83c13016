import type { TriggerCopy } from '#model/content/triggers.ts';
import { isRecord } from '#platform/shared/filters.ts';

/** What the system's own codes hold: a record with the trigger's id. Nothing for any other text. */
function readTriggerCode(text: string): { eventId?: unknown } | undefined {
  try {
    const code: unknown = JSON.parse(text);
    return isRecord(code) ? code : undefined;
  } catch {
    return undefined;
  }
}

/** The team's trigger that a scanned text names, by its id or as its author's own text, letter for letter. */
export function findScannedTrigger(events: readonly TriggerCopy[], text: string): TriggerCopy | undefined {
  const code = readTriggerCode(text);
  if (code) return events.find(({ _id }) => _id === code.eventId);
  return text ? events.find(({ genericProperties }) => genericProperties.eventCustomQRId === text) : undefined;
}
