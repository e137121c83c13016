import { serverNow } from '#platform/shared/clock.ts';

/** Milliseconds for which one timer waits at most: it stands still while the phone sleeps, and the time goes on. */
const longestWait = 1000;

/** Calls back once the server's time has come, and gives what calls that off. */
export function atTime(time: number, callBack: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const look = () => {
    const left = time - serverNow();
    if (left <= 0) callBack();
    else timer = setTimeout(look, Math.min(left, longestWait));
  };
  look();
  return () => clearTimeout(timer);
}
