import { expect, test } from 'vitest';
import { priceOf } from './credit-packages.ts';
import { vatFor } from './tax.ts';
import { isValidTaxId } from './tax-ids.ts';

test.each([
  ['NL', 'NL123456782B12', true],
  ['NL', 'NL123456789B12', false],
  ['NL', 'nl123456782B12', false],
  ['NL', ' NL123456782B12', false],
  ['NL', 'DE136695976', false],
  ['DE', 'DE136695976', true],
  ['GR', 'EL094259216', true],
  ['GR', 'GR094259216', false],
  ['BE', 'BE0428759497', true],
  ['BE', 'BE1000000021', true],
  ['BE', 'BE1000000022', false],
  ['CY', 'CY60000012T', true],
  ['CY', 'CY60000012Y', false],
  ['CH', '123', true],
  ['CH', '12', false],
  ['', '123', true],
])('in %j %j is a tax id: %s', (country, taxId, isValid) => {
  expect(isValidTaxId(taxId, country)).toBe(isValid);
});

test.each([
  ['a company at home', true, 'NL', 'NL123456782B12', 12100, undefined],
  ['a private customer abroad', false, 'DE', 'DE136695976', 12100, undefined],
  ['a company abroad', true, 'DE', 'DE136695976', 10000, 'reverse charge'],
  ['a company abroad without a valid tax id', true, 'DE', 'DE1', 12100, undefined],
  ['a customer outside the EU', false, 'CH', '', 10000, 'export'],
])('%s pays its tax', (_who, business, country, taxId, total, exemption) => {
  const vat = vatFor({ business, country, taxId }, { country: 'NL', vatPercent: 21 });
  expect(
    priceOf(
      [
        { credits: 10, price: 33.33, amount: 3 },
        { credits: 1, price: 0.01, amount: 1 },
      ],
      vat,
    ).total,
  ).toBe(total);
  expect(vat.exemption).toBe(exemption);
});
