import { serverNow } from '#platform/shared/clock.ts';

/** The day of a game, "01 Jan", wherever it is read; of another year "01 Jan 2027". */
export function gameDay(seconds: number): string {
  const day = new Date(seconds * 1000);
  const isThisYear = day.getUTCFullYear() === new Date(serverNow()).getUTCFullYear();
  return day.toUTCString().slice(5, isThisYear ? 11 : 16);
}

/** A group in lists and notices: "01 Jan | Foxes". */
export const groupCaption = ({ groupGameDate, groupName }: { groupGameDate: number; groupName: string }): string =>
  `${gameDay(groupGameDate)} | ${groupName}`;
