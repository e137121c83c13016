import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { silenceLog } from '#platform/server/log.ts';
import { keptMails } from '#platform/server/mail.ts';
import type { Server } from '#platform/server/server.ts';
import { callAs, testServer } from '#platform/server/testing.ts';
import { Users } from '#platform/shared/users.ts';
import '../all.server.ts';
import { Transactions } from '../registry.ts';
import { makeCustomer, makeWorld } from '../testing/world.server.ts';
import { removeUserAccount } from './account-operations.ts';
import { startPaymentProvider } from './payment-stand-in.server.ts';
import {
  cancelTransaction,
  createInvoice,
  createSession,
  getInvoice,
  getInvoiceDetails,
  registerInvoiceDetails,
  removeTransaction,
} from './purchase-operations.ts';
import { Purchases } from './purchases.ts';

const seller = { name: 'Games', address: ['Street 1'], country: 'NL', taxId: 'NL123456782B12', vatPercent: 21 };
const dutch = {
  business: true,
  name: 'Acme',
  firstName: 'Ann',
  lastName: 'Lee',
  line1: 'Road 1',
  postalCode: '1000 AA',
  city: 'Utrecht',
  country: 'NL',
  taxId: 'NL123456782B12',
};

let server: Server;
let provider: Awaited<ReturnType<typeof startPaymentProvider>>;
beforeAll(async () => {
  provider = await startPaymentProvider(() => server.url);
  server = await testServer({
    settings: {
      public: { seller },
      private: { ...provider.settings, MAIL_ADMIN: 'operator@games.example', ALLOW_PRIVATE_ADDRESSES: true },
    },
  });
  await makeWorld(server);
});
afterAll(() => Promise.all([server.close(), provider.close()]));

const creditsOf = (userId: string) => server.run(async () => (await Users.findOne(userId))?.credits ?? 0);
const depositOf = (id: string) => server.run(() => Transactions.findOne(id));

/** Goes to a checkout for 20 credits. */
async function buy(customer: typeof dutch = dutch, who = 'adminA') {
  await callAs(server, who, registerInvoiceDetails, customer);
  const { id } = await callAs(server, who, createSession, [{ credits: 10, price: 100, amount: 2 }], who);
  const checkout = provider.checkouts.get(id);
  if (!checkout) throw new Error('No checkout was opened.');
  return { checkout, id: checkout.client_reference_id };
}

test('nobody pays at a server that could not believe the notice of it, and the log tells of such notices', async () => {
  const { settings } = server;
  const { checkout } = await buy();
  const { STRIPE_WEBHOOK_SECRET } = settings.private;
  onTestFinished(() => void Object.assign(settings.private, { STRIPE_WEBHOOK_SECRET }));
  settings.private.STRIPE_WEBHOOK_SECRET = 'another';
  silenceLog(false);
  const told = vi.spyOn(console, 'log').mockImplementation(() => {});
  for (const _time of [1, 2]) await provider.payAt(checkout.id);
  const lines = told.mock.calls.join('\n');
  told.mockRestore();
  silenceLog();
  expect(lines.match(/STRIPE_WEBHOOK_SECRET/g)).toHaveLength(1);
  delete settings.private.STRIPE_WEBHOOK_SECRET;
  const before = provider.checkouts.size;
  await expect(buy()).rejects.toThrow('STRIPE_WEBHOOK_SECRET');
  expect(provider.checkouts.size).toBe(before);
});

test('credits come when the provider says that they were paid, and once however often it says so', async () => {
  const { checkout, id } = await buy();
  expect(checkout).toMatchObject({ amount_total: 24_200, success_url: `${server.url}/admin/credits/${id}/success` });
  expect(await depositOf(id)).toMatchObject({ _groupId: ['acme', 'TrovelRoot'], status: 'PENDING', amount: 20 });

  const paid = { ...checkout, payment_status: 'paid', payment_intent: 'pi' };
  const { headers, body } = provider.notice('checkout.session.completed', paid);
  const forged: [RequestInit, number][] = [
    [{ headers, body: `${body} ` }, 403],
    [{ headers: {}, body }, 403],
    [provider.notice('checkout.session.completed', paid, Date.now() / 1000 - 3600), 403],
    // The customer’s bank has not sent the money yet.
    [provider.notice('checkout.session.completed', checkout), 200],
    [provider.notice('checkout.session.completed', { ...paid, id: 'other' }), 200],
  ];
  for (const [request, status] of forged) {
    expect((await fetch(`${server.url}/payments`, { ...request, method: 'POST' })).status).toBe(status);
  }
  expect([await creditsOf('adminA'), (await depositOf(id))?.status]).toEqual([0, 'PENDING']);

  await Promise.all([1, 2, 3].map(() => provider.tell('checkout.session.completed', paid)));
  expect(await creditsOf('adminA')).toBe(20);
  const deposit = await depositOf(id);
  expect(deposit).toMatchObject({ status: 'COMPLETE', totalCosts: 242, invoiceId: expect.any(String) });

  const invoiceId = deposit?.invoiceId ?? '';
  const { data, name } = await callAs(server, 'adminA', getInvoice, invoiceId, false);
  expect(name).toBe(`Invoice ${new Date().getUTCFullYear()}-0001`);
  expect(Buffer.from(data, 'base64').toString('latin1')).toMatch(/^%PDF-/);
  for (const stranger of ['colleagueA', 'adminB']) {
    await expect(callAs(server, stranger, getInvoice, invoiceId, false)).rejects.toMatchObject({ code: 404 });
  }
});

test('an invoice without tax waits until the staff have looked at it', async () => {
  const { checkout, id } = await buy({ ...dutch, country: 'DE', taxId: 'DE136695976' });
  expect(checkout.amount_total).toBe(20_000);
  await provider.payAt(checkout.id);
  expect(await depositOf(id)).toMatchObject({ status: 'COMPLETE', taxCheck: true, taxDetails: { country: 'DE' } });
  expect(await depositOf(id)).not.toHaveProperty('invoiceId');
  await callAs(server, 'root', createInvoice, id);
  expect(await depositOf(id)).toMatchObject({ invoiceId: expect.any(String) });
  await expect(callAs(server, 'root', createInvoice, id)).rejects.toMatchObject({ code: 404 });
});

test('a refund takes the credits back at once and ends with a credit note', async () => {
  const { checkout, id } = await buy();
  await provider.payAt(checkout.id);
  const before = await creditsOf('adminA');
  // An earlier try is still under way there.
  provider.refusals.push(409);
  await callAs(server, 'root', removeTransaction, id, true);
  expect(await creditsOf('adminA')).toBe(before - 20);
  await expect.poll(() => depositOf(id)).toMatchObject({ status: 'REFUNDED', creditInvoiceId: expect.any(String) });
  expect(provider.refunds).toEqual([checkout.payment_intent]);
  const creditNote = (await depositOf(id))?.creditInvoiceId ?? '';
  expect((await callAs(server, 'adminA', getInvoice, creditNote, true)).name).toMatch(/^Credit note/);
  await expect(callAs(server, 'root', removeTransaction, id, false)).rejects.toMatchObject({ code: 404 });
});

test('the operator hears once of a refund that the customer’s bank sends back, and of no other', async () => {
  const { checkout, id } = await buy();
  await provider.payAt(checkout.id);
  await callAs(server, 'root', removeTransaction, id, true);
  await expect.poll(async () => (await depositOf(id))?.status).toBe('REFUNDED');
  const credits = await creditsOf('adminA');
  const refundId = (await server.run(() => Purchases.findOne(id)))?.refundId;
  const told = () => server.driver.query(`SELECT name FROM jobs WHERE kind = 'mail'`);
  const fail = (refund?: string) =>
    provider.tell('refund.failed', { id: refund, status: 'failed', metadata: { purchaseId: id } });
  const before = (await keptMails(server)).length;
  for (const refund of ['earlier', refundId, refundId]) expect((await fail(refund)).status).toBe(200);
  await expect.poll(async () => (await told()).length).toBe(0);
  const mails = (await keptMails(server)).slice(before);
  expect(mails).toMatchObject([{ to: 'operator@games.example', html: expect.stringContaining('€242.00') }]);
  expect([await creditsOf('adminA'), (await depositOf(id))?.status]).toEqual([credits, 'REFUNDED']);
});

test('credits come back when the payment can’t be given back', async () => {
  const { checkout, id } = await buy();
  await provider.payAt(checkout.id);
  const before = await creditsOf('adminA');
  await server.run(() => Purchases.update(id, purchase => void Object.assign(purchase, { paymentId: 'unknown' })));
  await callAs(server, 'root', removeTransaction, id, true);
  await expect.poll(async () => (await depositOf(id))?.status).toBe('COMPLETE');
  expect(await creditsOf('adminA')).toBe(before);
});

test('a refund that has failed ends no later one, however often the provider tells of it', async () => {
  const { checkout, id } = await buy();
  await provider.payAt(checkout.id);
  const before = await creditsOf('adminA');
  const begin = () =>
    server.run(() => Transactions.update(id, deposit => void Object.assign(deposit, { status: 'REFUNDING' })));
  const tell = async (refund: string, status: string) => {
    await provider.tell('refund.updated', { id: refund, status, metadata: { purchaseId: id } });
    return (await depositOf(id))?.status;
  };
  await begin();
  expect(await tell('first', 'failed')).toBe('COMPLETE');
  await begin();
  expect(await tell('first', 'failed')).toBe('REFUNDING');
  expect(await tell('second', 'succeeded')).toBe('REFUNDED');
  expect(await creditsOf('adminA')).toBe(before + 20);
});

test('nobody pays at a checkout that was left, and a payment made before counts', async () => {
  const [left, late] = [await buy(), await buy()];
  await callAs(server, 'adminA', cancelTransaction, left.id);
  expect((await depositOf(left.id))?.status).toBe('CANCELED');
  await expect.poll(() => provider.checkouts.has(left.checkout.id)).toBe(false);

  const before = await creditsOf('adminA');
  await server.run(() => Transactions.update(late.id, deposit => void Object.assign(deposit, { status: 'CANCELED' })));
  await provider.payAt(late.checkout.id);
  expect([(await depositOf(late.id))?.status, await creditsOf('adminA')]).toEqual(['COMPLETE', before + 20]);
});

test('an account that is removed at the checkout pays for its customer; where nobody is left there, it can’t pay', async () => {
  await server.transaction(() => makeCustomer('C', 'cask'));
  const { checkout, id } = await buy(dutch, 'adminC');
  await callAs(server, 'root', removeUserAccount, 'adminC');
  expect(await depositOf(id)).toMatchObject({ status: 'PENDING', userId: 'colleagueC' });

  const alone = await server.run(() => Users.insert({ username: 'alone', group: 'alone', roles: [{ role: 'admin' }] }));
  const last = await buy(dutch, alone);
  await callAs(server, 'root', removeUserAccount, alone);
  expect((await depositOf(last.id))?.status).toBe('CANCELED');
  await expect.poll(() => provider.checkouts.has(last.checkout.id)).toBe(false);
  expect(provider.checkouts.has(checkout.id)).toBe(true);
});

test('a customer finds the own invoice details again', async () => {
  expect(await callAs(server, 'adminA', getInvoiceDetails)).toMatchObject(dutch);
  expect(await callAs(server, 'adminB', getInvoiceDetails)).toMatchObject({ business: true, firstName: '' });
});
