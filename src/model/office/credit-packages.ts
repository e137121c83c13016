import { publicSettings } from '#platform/shared/settings.ts';
import type { Vat } from './tax.ts';

/** Credits that are sold together, known by their number. */
export interface CreditPackage {
  credits: number;
  /** Euros, without tax. */
  price: number;
}

export interface LineItem extends CreditPackage {
  /** How many of the package. */
  amount: number;
}

const usualPackages: readonly CreditPackage[] = [
  { credits: 10, price: 100 },
  { credits: 25, price: 237.5 },
  { credits: 50, price: 450 },
  { credits: 100, price: 850 },
  { credits: 250, price: 2000 },
];

export const creditPackages = (): readonly CreditPackage[] => publicSettings().creditPackages ?? usualPackages;

/** Whether a basket asks for what is sold, at its price: nobody but the server decides about that. */
export const isForSale = (items: readonly LineItem[]): boolean =>
  items.length > 0 &&
  items.every(item => creditPackages().some(({ credits, price }) => credits === item.credits && price === item.price));

export const calculateCreditAmount = (items: readonly LineItem[]): number =>
  items.reduce((sum, { credits, amount }) => sum + credits * amount, 0);

export const calculateCosts = (items: readonly LineItem[]): number =>
  items.reduce((sum, { price, amount }) => sum + price * amount, 0);

export const inCents = (euros: number): number => Math.round(euros * 100);

/** What a basket costs in the end, in cents. */
export function priceOf(items: readonly LineItem[], { percent }: Vat): { net: number; tax: number; total: number } {
  const net = items.reduce((sum, { price, amount }) => sum + inCents(price) * amount, 0);
  const tax = Math.round((net * percent) / 100);
  return { net, tax, total: net + tax };
}
