let clock = (): number => Date.now();
let isServer = false;

/** The server's time in whole milliseconds, on the server and on phones, whose own clocks are minutes off at times. */
export const serverNow = (): number => Math.floor(clock());

/** This process is a server, and its time is what this says, not what clients beside it hear. */
export function serveTime(own = clock): void {
  clock = own;
  isServer = true;
}

/** The server has told its time, a few milliseconds ago or so many as these: what was known may be nearer to it. */
export function setServerNow(time: number, mostOnWay = 0): void {
  const ahead = clock() - time;
  if (isServer || (ahead >= 0 && ahead <= mostOnWay)) return;
  const difference = time - Date.now();
  clock = () => Date.now() + difference;
}
