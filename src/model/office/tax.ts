import { isInEU } from '#core/countries.ts';
import type { SellerSettings } from '#core/settings.ts';
import { isValidTaxId } from './tax-ids.ts';

export interface Vat {
  percent: number;
  /** Why the buyer pays no tax: a business owes it at home, and exports from the EU bear none. */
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
