/** How the booking platform writes ids, days and statuses, read into what this system compares. Pure functions. */

/**
 * The number in an id. The platform hides it in an opaque text ("Qm9va2luZzozNzY0OA" is booking 37648), whose other half
 * differs between its interfaces.
 */
export function numberIn(id: string): string {
  const [, number] = /^\w+:(\d+)$/.exec(Buffer.from(id, 'base64').toString('latin1')) ?? [];
  return number ?? id;
}

export const isSameId = (one: string | undefined, other: string | undefined): boolean =>
  one !== undefined && other !== undefined && numberIn(one) === numberIn(other);

/** The status of a booking without case and underscores: interfaces write "NoShow" and "NO_SHOW". */
export const plainStatus = (status: string): string => status.replaceAll('_', '').toLowerCase();

/** What a start may look like: `zoned` may end in the name of a zone, and both may be missing. */
export interface Start {
  zoned?: string | null;
  /** In UTC, where it names no offset. */
  plain?: string | number | null;
  /** Of the place where the tour starts. */
  timeZone?: string | null;
}

/** The day ("YYYY-MM-DD") on which a tour starts, by the calendar at its place; nothing where it has none. */
export function startDay({ zoned, plain, timeZone }: Start): string | undefined {
  const start = zoned || plain;
  if (!start) return undefined;
  const [, written = '', zone] =
    typeof start === 'number' ? ['', new Date(start).toISOString()] : (/^([^[]*)(?:\[(.+)\])?$/.exec(start) ?? []);
  const hasOffset = /T[\d:.]*(Z|[+-][\d:]+)$/.test(written);
  const isInUTC = !zoned && !hasOffset && written.includes('T');
  // What has no offset is written as the clocks there show it.
  const there = (hasOffset || isInUTC) && dayIn(timeZone ?? zone, isInUTC ? `${written}Z` : written);
  const [day] = /^\d{4}-\d\d-\d\d/.exec(there || written) ?? [];
  if (!day) throw new Error(`The booking platform names no day: ${String(start).slice(0, 50)}`);
  return day;
}

function dayIn(timeZone: string | undefined, time: string): string | undefined {
  try {
    // Swedish dates are written as ISO dates are.
    return timeZone && new Intl.DateTimeFormat('sv', { timeZone, dateStyle: 'short' }).format(new Date(time));
  } catch {
    return undefined;
  }
}
