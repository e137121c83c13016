/** How many milliseconds a plain request takes to the server and back; nothing when it isn't answered in time. */
export async function wayToServer(url: string, within: number): Promise<number | undefined> {
  const health = new URL('/health', url);
  // The first request may have waited for the network, so the second one is measured.
  if (!(await answerAt(health, within))) return undefined;
  const started = performance.now();
  return (await answerAt(health, within)) ? performance.now() - started : undefined;
}

/** The answer to a request that wants nothing but an answer; nothing when none comes in time. */
export async function answerAt(address: string | URL, within: number): Promise<Response | undefined> {
  const tooLong = new AbortController();
  const timer = setTimeout(() => tooLong.abort(), within);
  const request: RequestInit = { method: 'HEAD', mode: 'no-cors', cache: 'no-store', signal: tooLong.signal };
  const answer = await fetch(address, request).catch(() => undefined);
  clearTimeout(timer);
  return answer;
}
