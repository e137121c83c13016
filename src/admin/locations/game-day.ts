/** The day of a game, "01 Jan", wherever it is read. */
export const gameDay = (seconds: number): string => new Date(seconds * 1000).toUTCString().slice(5, 11);

/** A group in lists and notices: "01 Jan | Foxes". */
export const groupCaption = ({ groupGameDate, groupName }: { groupGameDate: number; groupName: string }): string =>
  `${gameDay(groupGameDate)} | ${groupName}`;
