import { readFile } from 'node:fs/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import '#model/all.server.ts';
import { startPaymentProvider } from '#model/office/payment-stand-in.server.ts';
import { createSession, registerInvoiceDetails } from '#model/office/purchase-operations.ts';
import { emptyDetails } from '#model/office/purchases.ts';
import { Transactions } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import '#platform/server/client-files.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import { openOfficeDesk } from './support/office-desk.ts';

const seller = { name: 'Games', address: ['Street 1'], country: 'NL', taxId: 'NL123456782B12', vatPercent: 21 };

let server: Server;
let provider: Awaited<ReturnType<typeof startPaymentProvider>>;
beforeAll(async () => {
  provider = await startPaymentProvider(() => server.url);
  server = await testServer({
    settings: {
      public: { invoicing: 'credits', seller, STRIPE_PUBLIC: 'pk_local' },
      private: { ...provider.settings, ALLOW_PRIVATE_ADDRESSES: true },
    },
  });
  await makeWorld(server);
  await server.run(() => Users.update('adminA', user => void Object.assign(user, { useCredits: true })));
});
afterAll(() => Promise.all([server.close(), provider.close()]));

test('a customer leaves a checkout, then buys credits and gets the invoice', async () => {
  const page = await openOfficeDesk(server, 'adminA', '/admin/credits', { expectedErrors: /favicon/ });
  // The provider’s own client comes from its site.
  const client = `window.Stripe = () => ({
    redirectToCheckout: async ({ sessionId }) => { location.assign('${provider.url}/pay/' + sessionId); return {}; },
  })`;
  await page.route('https://js.stripe.com/**', route =>
    route.fulfill({ contentType: 'text/javascript', body: client }),
  );
  await page.reload();
  await page.getByText('Your balance is 0 credits').waitFor();

  const goToDetails = async () => {
    await page.getByRole('button', { name: 'One more: 25 credits' }).click();
    await page.getByRole('button', { name: 'One more: 25 credits' }).click();
    await page.getByRole('button', { name: 'Continue' }).click();
  };
  await goToDetails();
  const details = page.getByRole('dialog', { name: 'Invoice details' });
  await details.getByLabel('Company name').fill('Acme');
  for (const [label, value] of [
    ['First name', 'Ann'],
    ['Last name', 'Lee'],
    ['Address *', 'Road 1'],
    ['Town', 'Utrecht'],
  ] as const) {
    await details.getByLabel(label).fill(value);
  }
  await details.getByRole('combobox', { name: 'Country' }).fill('Nether');
  await page.getByRole('option', { name: 'Netherlands', exact: true }).click();
  await details.getByLabel('VAT number').fill('NL123456789B12');
  await details.getByText('This isn’t a VAT number').waitFor();
  await details.getByLabel('VAT number').fill('NL123456782B12');
  await details.getByText('Incl. 21% VAT: €574.75').waitFor();
  // Missing details are shown, and typed ones stay.
  await details.getByRole('button', { name: 'Go to payment' }).click();
  await details.getByText('Please fill this in.').waitFor();
  await details.getByLabel('Postcode').fill('1000 AA');
  await details.getByRole('button', { name: 'Go to payment' }).click();
  await page.waitForURL(`${provider.url}/**`);
  await page.getByRole('link', { name: 'Back' }).click();
  await page.getByRole('dialog', { name: 'Payment cancelled' }).getByRole('button', { name: 'Close' }).click();
  expect(new URL(page.url()).pathname).toBe('/admin/credits');
  await page.getByText('Cancelled', { exact: true }).waitFor();

  await goToDetails();
  // The form has the details of the first purchase.
  await details.getByText('Incl. 21% VAT: €574.75').waitFor();
  await details.getByRole('button', { name: 'Go to payment' }).click();
  await page.waitForURL(`${provider.url}/**`);
  await page.getByRole('button', { name: 'Pay' }).click();
  await page.getByRole('dialog', { name: 'Thank you' }).getByRole('button', { name: 'Close' }).click();
  await page.getByText('Your balance: 50').waitFor();
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: /^Invoice: / }).click();
  const file = await download;
  expect(file.suggestedFilename()).toMatch(new RegExp(`^Invoice ${new Date().getUTCFullYear()}-000\\d\\.pdf$`));
  expect(await readFile(await file.path(), 'latin1')).toMatch(/^%PDF-/);
});

test('the staff give credits to a customer, and pay back a purchase', async () => {
  const customer = { ...emptyDetails, business: false, firstName: 'Ann', lastName: 'Lee', line1: 'Road 1' };
  const address = { postalCode: '1000 AA', city: 'Utrecht', country: 'NL' };
  await callAs(server, 'adminB', registerInvoiceDetails, { ...customer, ...address });
  const { id } = await callAs(server, 'adminB', createSession, [{ credits: 50, price: 450, amount: 1 }], 'adminB');
  await provider.payAt(id);

  const teams = [{ teamId: 'foxes', teamName: 'The foxes', created: 0 }];
  const usage = { userId: 'adminB', transactionType: 'usage', amount: 1, teamCount: 1, teams } as const;
  const outings = Array.from({ length: 200 }, (_, i) => ({ ...usage, created: i * 60, groupName: `Outing ${i}` }));
  await server.transaction(() => Transactions.insertMany(outings), { partition: 'bolt' });

  const page = await openOfficeDesk(server, 'root', '/admin/credits', { expectedErrors: /js\.stripe\.com/ });
  const choose = async () => {
    await page.getByRole('combobox', { name: 'Account' }).click();
    await page.getByRole('option', { name: 'adminB' }).click();
  };
  await choose();
  await page.getByRole('textbox', { name: 'Credits' }).fill('7');
  await page.getByRole('button', { name: 'Add' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Add' }).click();
  await page.getByText('Your balance: 57').waitFor();

  await page
    .getByRole('row', { name: 'Paid' })
    .getByRole('button', { name: /^Remove/ })
    .click();
  await page.getByRole('dialog').getByRole('combobox').click();
  await page.getByRole('option', { name: 'Remove and refund' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Remove' }).click();
  await page.getByText('Refunded').waitFor();
  await page.getByText('Your balance: 7', { exact: true }).waitFor();
  await page.getByRole('button', { name: /^Credit note/ }).waitFor();

  // Only those rows of a long statement are drawn that somebody comes near.
  const latest = page.getByRole('row', { name: 'Outing 199' });
  expect(await latest.count()).toBe(0);
  await page.keyboard.press('End');
  await latest.getByRole('button', { name: '1 Teams' }).click();
  await page.getByRole('dialog').getByRole('cell', { name: 'The foxes', exact: true }).waitFor();

  // A statement that is copied or printed has all rows.
  const copy = async () => {
    await page.keyboard.press('Control+A');
    await page.keyboard.press('Control+C');
  };
  for (const keep of [copy, () => page.pdf()]) {
    await page.reload();
    await choose();
    await page.getByRole('cell', { name: 'Outing 1' }).first().click();
    expect(await latest.count()).toBe(0);
    await keep();
    expect(await latest.count()).toBe(1);
  }

  // A key's scrolling would still go on in the next page.
  await page.evaluate(() => scrollTo(0, document.body.scrollHeight));
  await page.getByRole('link', { name: 'Back' }).click();
  await page.getByRole('heading', { name: 'Settings' }).waitFor();
  expect(await page.evaluate(() => scrollY)).toBe(0);
});
