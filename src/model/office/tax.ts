import { belgium, type Country, checkVAT, countries } from 'jsvat';
import { EU_COUNTRIES } from '#core/countries.ts';
import type { SellerSettings } from '#core/settings.ts';

const isInEU = (country: string) => Object.hasOwn(EU_COUNTRIES, country);

/** The numbers that Belgium gives out now begin with 1. */
const belgiumToday: Country = {
  ...belgium,
  calcFn: digits => 97 - (Number(digits.slice(0, 8)) % 97) === Number(digits.slice(8)),
  rules: { ...belgium.rules, regex: [/^(BE)([01]\d{9})$/] },
};
const known = countries.map(country => (country === belgium ? belgiumToday : country));

/** Whether this can be a tax id of the country. Those of the EU begin with their country and end with a check digit. */
export function isValidTaxId(taxId: string, country: string): boolean {
  if (!isInEU(country)) return taxId.length > 2;
  return taxId.startsWith(country === 'GR' ? 'EL' : country) && checkVAT(taxId, known).isValid;
}

export interface Vat {
  percent: number;
  /** Why the buyer pays none: a business owes it at home, and what leaves the EU bears none. */
  exemption?: 'reverse charge' | 'export';
}

interface Buyer {
  business?: boolean;
  country: string;
  taxId: string;
}

/** The tax that a buyer pays to the seller. */
export function vatFor(
  { business, country, taxId }: Buyer,
  seller: Pick<SellerSettings, 'country' | 'vatPercent'>,
): Vat {
  if (country !== seller.country) {
    if (!isInEU(country)) return { percent: 0, exemption: 'export' };
    if (business && isValidTaxId(taxId, country)) return { percent: 0, exemption: 'reverse charge' };
  }
  return { percent: seller.vatPercent };
}
