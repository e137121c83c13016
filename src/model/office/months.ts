const names = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** In milliseconds, from 00:00 UTC of its first day to 00:00 UTC of the next month's. */
export interface Month {
  start: number;
  end: number;
}

const monthAt = (year: number, month: number): Month => ({
  start: Date.UTC(year, month),
  end: Date.UTC(year, month + 1),
});

/** The month in which a time lies. */
export function monthOf(time: number): Month {
  const date = new Date(time);
  return monthAt(date.getUTCFullYear(), date.getUTCMonth());
}

/** Reads "MMM YYYY" with the month's English abbreviation; nothing when there is no such month. */
export function readMonth(text: string): Month | undefined {
  const [, name = '', year] = /^([A-Z][a-z]{2}) (\d{4})$/.exec(text) ?? [];
  const month = names.indexOf(name);
  return month < 0 ? undefined : monthAt(Number(year), month);
}

/** The month of a time, as "MMM YYYY". */
export function writeMonth(time: number | Date): string {
  const date = new Date(time);
  return `${names[date.getUTCMonth()]} ${date.getUTCFullYear()}`;
}

/** The month before that of a time, as "MMM YYYY". */
export const writeMonthBefore = (time: number | Date): string => writeMonth(monthOf(Number(time)).start - 1);
