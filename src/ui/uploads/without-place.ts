/** Where a film was taken, as phones write it into the file: "+52.3702+004.8952/". */
const place = /[+-]\d{2}\.\d+[+-]\d{3}\.\d+(?:[+-]\d+(?:\.\d+)?)?(?=\/|CRS|\0)/g;

/** A film's description is some megabytes long at most. */
const longestDescription = 30_000_000;

/** The part of a film that describes it, among the parts that each begin with their length and name. */
async function findDescription(film: Blob): Promise<{ start: number; end: number } | undefined> {
  for (let start = 0; start + 16 <= film.size; ) {
    const head = new DataView(await film.slice(start, start + 16).arrayBuffer());
    const short = head.getUint32(0);
    // 1 stands for a length in eight bytes behind the name, 0 for all the rest.
    const length = short === 1 ? Number(head.getBigUint64(8)) : short || film.size - start;
    if (length < 8) return undefined;
    if (head.getUint32(4) === 0x6d_6f_6f_76) return { start, end: start + length };
    start += length;
  }
  return undefined;
}

/** The film without the place where it was taken, a home perhaps: others get the file. One of another form stays as it is. */
export async function withoutPlace(film: File): Promise<File> {
  const found = await findDescription(film);
  if (!found || found.end - found.start > longestDescription) return film;
  const bytes = new Uint8Array(await film.slice(found.start, found.end).arrayBuffer());
  const digitZero = 0x30;
  for (const { index, 0: written } of new TextDecoder('latin1').decode(bytes).matchAll(place)) {
    for (let i = 0; i < written.length; i++) if (/\d/.test(written.charAt(i))) bytes[index + i] = digitZero;
  }
  return new File([film.slice(0, found.start), bytes, film.slice(found.end)], film.name, { type: film.type });
}
