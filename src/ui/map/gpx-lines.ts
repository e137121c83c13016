export type Line = [longitude: number, latitude: number][];

/** The lines of a GPX file: its recorded tracks and its planned routes. A file of another kind has none. */
export function gpxLines(text: string): Line[] {
  const file = new DOMParser().parseFromString(text, 'application/xml');
  const lines = ['trkseg', 'rte'].flatMap(name => [...file.getElementsByTagNameNS('*', name)]);
  const points = lines.map(line => [...line.children].filter(child => child.hasAttribute('lat')));
  return points.map(line => line.map(point => [Number(point.getAttribute('lon')), Number(point.getAttribute('lat'))]));
}
