const openable = ['http:', 'https:', 'mailto:', 'tel:'];

/** An address that customers or players typed, as far as it may be opened: a page, a mail or a phone call. */
export function openableAddress(typed: string | null | undefined): string | undefined {
  const address = typed?.trim() ?? '';
  // People leave the scheme out: "example.com/tour" is a page, not a path of this site.
  const isBareHost = /^[\w-]+(\.[\w-]+)+(:\d+)?([/?#]|$)/.test(address);
  try {
    const url = new URL(isBareHost ? `https://${address}` : address);
    return openable.includes(url.protocol) ? url.href : undefined;
  } catch {
    return undefined;
  }
}

const youtubeId = /^[\w-]{11}$/;

function partsOf(typed: string): { host: string; path: string[]; query: URLSearchParams } | undefined {
  const address = openableAddress(typed);
  if (!address) return undefined;
  const url = new URL(address);
  return {
    host: url.hostname.replace(/^(www|m)\./, ''),
    path: url.pathname.split('/').slice(1),
    query: url.searchParams,
  };
}

/** The id of the video that an address of YouTube leads to; empty for any other text. */
export function youtube_parser(typed: string): string {
  const parts = partsOf(typed);
  if (!parts) return '';
  const { host, path, query } = parts;
  const id =
    host === 'youtu.be'
      ? path[0]
      : /^(music\.)?youtube(-nocookie)?\.com$/.test(host)
        ? (query.get('v') ?? (['embed', 'v', 'shorts', 'live'].includes(path[0] ?? '') ? path[1] : ''))
        : '';
  return id && youtubeId.test(id) ? id : '';
}

const vimeoKey = /^[\da-f]{8,}$/i;

/**
 * The id of the video that an address of Vimeo leads to; empty for any other text. An unlisted one plays only with the
 * key that its address has: "76979871/8272103f6e".
 */
export function vimeo_parser(typed: string): string {
  const parts = partsOf(typed);
  if (!parts || !/^(player\.)?vimeo\.com$/.test(parts.host)) return '';
  // The number of a showcase, which older addresses call an album, stands before that of its film.
  const isPlace = /^(showcase|album|channels|groups)$/.test(parts.path[0] ?? '');
  const path = isPlace ? parts.path.slice(2) : parts.path;
  const place = path.findIndex(part => /^\d+$/.test(part));
  const id = path[place];
  if (!id) return '';
  // The key of a review opens that page alone.
  const key = parts.query.get('h') ?? (path.includes('review') ? '' : path[place + 1]);
  return key && vimeoKey.test(key) ? `${id}/${key}` : id;
}
