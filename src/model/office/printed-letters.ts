import type { InvoiceDetails } from './purchases.ts';

/** What the invoices' font holds: Latin, Greek and Cyrillic letters of languages that live, with their usual signs. */
const printed =
  /^[ -~\u00A0-\u00AC\u00AE-\u0148\u014A-\u01C3\u01CD-\u0220\u0386\u0388-\u038A\u038C\u038E-\u03A1\u03A3-\u03CE\u0400-\u0479\u0490-\u049D\u04A0-\u04FF\u1E00-\u1E9B\u1E9E-\u1EFF\u2010-\u2027\u2030-\u203A\u20AC\u2116\u2122]*$/;

/** Letters with their marks. Firefox before 125 has no `Intl.Segmenter`. */
const letters = /.\p{M}*/gsu;

/** The letters of invoice details that no invoice can show, each once. */
export function unprintedLetters({ business, name, taxId, country: _, taxValid: _valid, ...person }: InvoiceDetails) {
  const text = Object.values({ ...person, ...(business && { name, taxId }) }).join('');
  const all = text.normalize().match(letters) ?? [];
  return [...new Set(all.filter(letter => !printed.test(letter)))];
}
