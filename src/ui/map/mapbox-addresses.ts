/** The web addresses for the parts of a style that have "mapbox://" addresses. */
const places: [pattern: RegExp, path: string][] = [
  [/^styles\/(.+)$/, 'styles/v1/$1'],
  [/^sprites\/(.+?)(@2x)?\.(json|png)$/, 'styles/v1/$1/sprite$2.$3'],
  [/^fonts\/(.+)$/, 'fonts/v1/$1'],
  // All other addresses name tile sets, of which this is the description.
  [/^(.+)$/, 'v4/$1.json'],
];

const scheme = 'mapbox://';

const openFreeMap = 'https://tiles.openfreemap.org/styles';

/** The open style in place of one of the map service; there is none with pictures from above. */
const openStyleFor = (address: string) =>
  address.includes('/light-') ? 'positron' : address.includes('/dark-') ? 'dark' : 'liberty';

/** The styles that can be asked: those of the map service need its token. Where that leaves none, an open one serves. */
export function stylesToAsk(
  styles: readonly (string | undefined)[],
  accessToken?: string,
  openMaps = openFreeMap,
): string[] {
  const named = styles.filter(address => !!address) as string[];
  const reachable = named.filter(address => !address.startsWith(scheme) || accessToken);
  const [best] = named;
  return reachable.length || !best || !openMaps ? reachable : [`${openMaps}/${openStyleFor(best)}`];
}

/** The web address of a part of a map; parts that aren't of the map service have one already. */
export function webAddress(address: string, accessToken = ''): string {
  if (!address.startsWith(scheme)) return address;
  const [name = '', query] = address.slice(scheme.length).split('?');
  const place = places.find(([pattern]) => pattern.test(name));
  const url = new URL(place ? name.replace(...place) : name, 'https://api.mapbox.com');
  url.search = query ?? '';
  // The description needs this, or it names its tiles by plain http addresses.
  if (url.pathname.startsWith('/v4/')) url.searchParams.set('secure', '');
  url.searchParams.set('access_token', accessToken);
  return url.href;
}
