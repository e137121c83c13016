/** The day of a game, "01 Jan", wherever it is read. */
export const gameDay = (seconds: number): string => new Date(seconds * 1000).toUTCString().slice(5, 11);
