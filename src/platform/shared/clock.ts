export const dayMs = 24 * 60 * 60 * 1000;

let clock = (): number => Date.now();
let isServer = false;

/** The server's time in whole milliseconds, on the server and on phones, whose own clocks are minutes off at times. */
export const serverNow = (): number => Math.floor(clock());

/** Makes this process a server: its time is what this clock says, not what clients beside it hear. */
export function serveTime(own = clock): void {
  clock = own;
  isServer = true;
}

/** Sets the time that the server has told. That is up to so many milliseconds old: the known one may be nearer. */
export function setServerNow(time: number, mostOnWay = 0): void {
  const ahead = clock() - time;
  if (isServer || (ahead >= 0 && ahead <= mostOnWay)) return;
  const difference = time - Date.now();
  clock = () => Date.now() + difference;
}
