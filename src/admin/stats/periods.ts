import { writeMonth } from '#model/office/months.ts';
import { readGameDay } from '#model/places/game-day.ts';

/** The months of which there is usage, the present one first: "Mar 2027" back to "Jan 2016". */
export function months(now = new Date()): string[] {
  const [year, month] = [now.getUTCFullYear(), now.getUTCMonth()];
  const count = (year - 2016) * 12 + month + 1;
  return Array.from({ length: count }, (_, i) => writeMonth(Date.UTC(year, month - i)));
}

/** A day of the usage figures ("1 Mar 2027") with its numbers alone: "01/03/2027". */
export const inNumbers = (date: string, separator = ''): string =>
  new Date(`${date} 00:00:00 GMT`).toISOString().slice(0, 10).split('-').reverse().join(separator);

/** Reads "DDMMYYYY" as a day of the usage figures. */
export const readDay = (text: string): number =>
  readGameDay(`${text.slice(0, 2)}-${text.slice(2, 4)}-${text.slice(4)}`) ?? 0;

/** A game day as "1/3/27", wherever it is read. */
export const shortDay = (seconds: number): string => {
  const day = new Date(seconds * 1000);
  return `${day.getUTCDate()}/${day.getUTCMonth() + 1}/${String(day.getUTCFullYear()).slice(2)}`;
};

const twoDigits = (number: number) => String(number).padStart(2, '0');

/** A moment as "1/3/27 09:05" by this device's clock; with `isFull` the year has four digits. */
export const shortTime = (time: number, isFull = false): string => {
  const moment = new Date(time);
  const year = String(moment.getFullYear()).slice(isFull ? 0 : 2);
  const clock = [moment.getHours(), moment.getMinutes()].map(twoDigits).join(':');
  return `${moment.getDate()}/${moment.getMonth() + 1}/${year} ${clock}`;
};
