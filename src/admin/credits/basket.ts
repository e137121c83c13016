import type { CreditPackage, LineItem } from '#model/office/credit-packages.ts';

/** Adds one of a package to a basket. */
export const addLineItem = (basket: readonly LineItem[], item: CreditPackage): LineItem[] =>
  basket.some(({ credits }) => credits === item.credits)
    ? basket.map(line => (line.credits === item.credits ? { ...line, amount: line.amount + 1 } : line))
    : [...basket, { ...item, amount: 1 }];

/** Takes one of a package out of a basket. */
export const removeLineItem = (basket: readonly LineItem[], item: CreditPackage): LineItem[] =>
  basket
    .map(line => (line.credits === item.credits ? { ...line, amount: line.amount - 1 } : line))
    .filter(({ amount }) => amount > 0);
