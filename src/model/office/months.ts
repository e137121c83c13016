const names = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** In milliseconds, from 00:00 UTC of its first day to 00:00 UTC of the next month's. */
export interface Month {
  start: number;
  end: number;
}

/** Reads "MMM YYYY" with the month's English abbreviation; nothing when there is no such month. */
export function readMonth(text: string): Month | undefined {
  const [, name = '', year] = /^([A-Z][a-z]{2}) (\d{4})$/.exec(text) ?? [];
  const month = names.indexOf(name);
  if (month < 0) return undefined;
  return { start: Date.UTC(Number(year), month), end: Date.UTC(Number(year), month + 1) };
}

/** The month of a time, as "MMM YYYY". */
export function writeMonth(time: number | Date): string {
  const date = new Date(time);
  return `${names[date.getUTCMonth()]} ${date.getUTCFullYear()}`;
}
