let ahead = 0;

/** The server's time in milliseconds. The clocks of phones are minutes off at times. */
export const serverNow = (): number => Date.now() + ahead;

/** The server has told its time. */
export function setServerNow(time: number): void {
  ahead = time - Date.now();
}
