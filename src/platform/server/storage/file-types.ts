/** Types that browsers show but never run, by the ending of a file's name. */
const shown: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  m4a: 'audio/mp4',
  ogg: 'audio/ogg',
  mp4: 'video/mp4',
  m4v: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  '3gp': 'video/3gpp',
};

/** Types for programs: whoever opens such an address gets a download. */
const saved: Record<string, string> = {
  gpx: 'application/gpx+xml',
  mind: 'text/mind',
  json: 'application/json',
  txt: 'text/plain; charset=utf-8',
  zip: 'application/zip',
};

const endingOf = (name: string) => /\.([A-Za-z0-9]+)$/.exec(name)?.[1]?.toLowerCase() ?? '';

/** How a stored file is handed out. Its name alone decides, never what somebody said of it. */
export function fileType(key: string): { type: string; isShown: boolean } {
  const ending = endingOf(key);
  const type = Object.hasOwn(shown, ending) ? shown[ending] : undefined;
  if (type) return { type, isShown: true };
  return { type: (Object.hasOwn(saved, ending) && saved[ending]) || 'application/octet-stream', isShown: false };
}

/** The ending under which a file with this name and type is kept; none for what isn't known. */
export function safeEnding(name: string, type: string): string {
  const known = { ...shown, ...saved };
  const ending = endingOf(name);
  const byType = Object.keys(known).find(other => known[other] === type);
  if (Object.hasOwn(known, ending) && (!byType || known[ending] === type)) return `.${ending}`;
  return byType ? `.${byType}` : '';
}
