/** How many milliseconds a plain request takes to the server and back; nothing when it isn't answered in time. */
export async function wayToServer(url: string, within: number): Promise<number | undefined> {
  // The first request may have waited for the network, so the second one is measured.
  if (!(await isAnswered(url, within))) return undefined;
  const started = Date.now();
  return (await isAnswered(url, within)) ? Date.now() - started : undefined;
}

async function isAnswered(url: string, within: number): Promise<boolean> {
  const tooLong = new AbortController();
  const timer = setTimeout(() => tooLong.abort(), within);
  const request: RequestInit = { method: 'HEAD', mode: 'no-cors', cache: 'no-store', signal: tooLong.signal };
  const answer = await fetch(new URL('/health', url), request).catch(() => undefined);
  clearTimeout(timer);
  return !!answer;
}
