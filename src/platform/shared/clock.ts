let clock = (): number => Date.now();
let isServer = false;

/** The server's time in whole milliseconds, on the server and on phones, whose own clocks are minutes off at times. */
export const serverNow = (): number => Math.floor(clock());

/** This process is a server, and its time is what this says, not what clients beside it hear. */
export function serveTime(own = clock): void {
  clock = own;
  isServer = true;
}

/** The server has told its time. */
export function setServerNow(time: number): void {
  if (isServer) return;
  const ahead = time - Date.now();
  clock = () => Date.now() + ahead;
}
