export type Line = [longitude: number, latitude: number][];

/** The heights and times of recorded points: most of a long walk, and no line shows them. */
const unshown = /<(ele|time)>[^<]*<\/\1>/g;

const read = (text: string) => new DOMParser().parseFromString(text, 'application/xml');

/** Reads a file without what no line shows; as a whole where the rest can't be read. */
function readLines(text: string): Document {
  const file = read(text.replace(unshown, ''));
  return file.getElementsByTagName('parsererror').length ? read(text) : file;
}

/** The lines of a GPX file: its recorded tracks and its planned routes. A file of another kind has none. */
export function gpxLines(text: string): Line[] {
  const file = readLines(text);
  const lines = ['trkseg', 'rte'].flatMap(name => [...file.getElementsByTagNameNS('*', name)]);
  const points = lines.map(line => [...line.children].filter(child => child.hasAttribute('lat')));
  return points.map(line => line.map(point => [Number(point.getAttribute('lon')), Number(point.getAttribute('lat'))]));
}
