import { belgium, type Country, checkVAT, countries, cyprus } from 'jsvat';
import { isInEU } from '#core/countries.ts';

// The package's rules change seldom, and slower than those of the countries: nothing else uses it, and what it lacks
// stands here.

/** The rule for Belgium: numbers that it gives out now begin with 1. */
const belgiumToday: Country = {
  ...belgium,
  calcFn: digits => 97 - (Number(digits.slice(0, 8)) % 97) === Number(digits.slice(8)),
  rules: { ...belgium.rules, regex: [/^(BE)([01]\d{9})$/] },
};
/** The rule for Cyprus: its newer numbers begin with 6. */
const cyprusToday: Country = {
  ...cyprus,
  rules: { ...cyprus.rules, regex: [/^(CY)([0-69]\d{7}[A-Z])$/] },
};

const today = new Map([
  [belgium, belgiumToday],
  [cyprus, cyprusToday],
]);
const known = countries.map(country => today.get(country) ?? country);

/** Whether this can be a tax id of the country. Those of the EU begin with their country and end with a check digit. */
export function isValidTaxId(taxId: string, country: string): boolean {
  if (!isInEU(country)) return taxId.length > 2;
  return taxId.startsWith(country === 'GR' ? 'EL' : country) && checkVAT(taxId, known).isValid;
}
