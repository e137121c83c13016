import { i18n } from '#core/i18n/i18n.ts';
import { routes } from '#core/routes.ts';
import { route } from '#platform/server/http.ts';
import { job } from '#platform/server/jobs.ts';
import { log } from '#platform/server/log.ts';
import { outsidePartitions, partitionOf, transaction } from '#platform/server/partitions-and-locks.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { firstIdOf } from '#platform/shared/derived-ids.ts';
import { escapeHtml } from '#platform/shared/escape-html.ts';
import { randomId } from '#platform/shared/ids.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import { hasRole } from '#platform/shared/users.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { mailOperator } from '../mails/mail-sender.server.ts';
import { closing, ownAddress } from '../mails/mail-templates.server.ts';
import { changeCredits, officeLanguage, recordDeposit } from './balance.server.ts';
import { type DepositStatus, Transactions } from './billing.ts';
import { calculateCreditAmount, inCents, isForSale, priceOf } from './credit-packages.ts';
import { endTaxCheck, writeInvoice } from './invoices.server.ts';
import {
  closeCheckout,
  isFromProvider,
  openCheckout,
  type Refund,
  readNotice,
  refundPayment,
} from './payment-provider.server.ts';
import { cancelTransaction, createSession, removeTransaction } from './purchase-operations.ts';
import { CustomerDetails, isComplete, Purchases } from './purchases.ts';
import { makeKnown } from './strangers.server.ts';
import { vatFor } from './tax.ts';

createSession.serve(async (call, items, userId) => {
  const user = await requireRole(call, ['root', 'admin'], 403, 'createSession - Unauthorized');
  refuseUnless(userId === user._id, 403, 'createSession - Unauthorized');
  refuseUnless(isForSale(items), 422, 'These credits are not for sale at this price');
  const found = await CustomerDetails.findOne(userId);
  refuseUnless(!!found && isComplete(found), 422, 'Your invoice details are not complete');
  const { seller } = publicSettings();
  if (!seller) throw new Error('The settings name nobody who sells credits');

  // The id is the same when the call is made again: the provider then opens no second checkout.
  const purchaseId = firstIdOf(call.id, Transactions.name);
  const { _id, ...customer } = found;
  const vat = vatFor(customer, seller);
  const { tax, total } = priceOf(items, vat);
  const language = officeLanguage(user);
  const back = (state: string) => ownAddress() + routes.adminCredits.replace(':_t?', purchaseId).replace(':_s?', state);
  const { id: checkoutId, url } = await openCheckout({
    purchaseId,
    lines: [
      ...items.map(({ credits, price, amount }) => ({ name: `${credits} credits`, cents: inCents(price), amount })),
      ...(tax ? [{ name: i18n.__('admin_invoice_vat', { ...vat }, language), cents: tax, amount: 1 }] : []),
    ],
    email: user.emails?.[0]?.address,
    language,
    success: back('success'),
    cancel: back('cancel'),
  });
  await Purchases.insert({ _id: purchaseId, userId, checkoutId, items, customer, seller, vat, language });
  const amount = calculateCreditAmount(items);
  await recordDeposit(userId, { _id: purchaseId, amount, status: 'PENDING', totalCosts: total / 100 });
  return { id: checkoutId, url };
});

// What a browser says about a payment counts for nothing: the provider tells it here, as often as it likes.
route(
  'POST',
  '/payments',
  async ({ headers, body }) => {
    const text = String(body);
    refuseUnless(isFromProvider(headers['stripe-signature']?.toString(), text), 403, 'This is no notice of a payment');
    const notice = readNotice(text);
    if (notice?.about === 'refund') await endRefund(notice.purchaseId, notice.refund);
    else if (notice?.isPaid) await receivePayment(notice);
    else if (notice) await giveUp(notice.purchaseId);
    return { type: 'text/plain', body: 'Thank you' };
  },
  { keepsBody: true },
);

interface Payment {
  purchaseId: string;
  checkoutId: string;
  paymentId?: string | null;
}

/** Gives the credits once. The customer may have left the checkout and paid it from another page. */
const receivePayment = ({ purchaseId, checkoutId, paymentId }: Payment) =>
  outsidePartitions(() =>
    transaction(async () => {
      const isNew = await Purchases.update({ _id: purchaseId, checkoutId }, purchase => {
        if (purchase.paid) return false;
        purchase.paid = new Date(serverNow());
        if (paymentId) purchase.paymentId = paymentId;
        return true;
      });
      const purchase = isNew && (await Purchases.findOne(purchaseId));
      if (!purchase) return;
      const { customer, vat, userId, items } = purchase;
      await Transactions.update(purchaseId, deposit => {
        deposit.status = 'COMPLETE';
        // So far only the customer claims that no tax is due.
        if (vat.exemption) {
          const { name, country, taxId } = customer;
          deposit.taxCheck = true;
          deposit.taxDetails = { name, country, taxId, exemption: vat.exemption };
        }
      });
      await changeCredits(userId, calculateCreditAmount(items));
      await makeKnown(await partitionOf(userId));
      if (!vat.exemption) await writeInvoice(purchaseId);
      log('Credits were paid', { purchaseId });
    }),
  );

/** Ends a deposit without its payment, and gives whether it was waiting for one. */
const giveUp = (purchaseId: string) =>
  outsidePartitions(() =>
    Transactions.update({ _id: purchaseId, status: 'PENDING' }, deposit => {
      deposit.status = 'CANCELED';
      return true;
    }),
  );

const close = job<string>(
  'close checkout',
  async purchaseId => {
    const purchase = await Purchases.findOne(purchaseId);
    if (purchase) await closeCheckout(purchase.checkoutId);
  },
  { outside: 'payment service', attempts: 20 },
);

cancelTransaction.serve(async (call, transactionId) => {
  const user = await requireRole(call, ['root', 'admin'], 403, 'cancelTransaction - Unauthorized');
  const deposit = await Transactions.findOne(transactionId);
  const isOwn = deposit?.userId === user._id || hasRole(user, 'root');
  refuseUnless(!!deposit && isOwn, 404, 'There is no such purchase');
  if (await giveUp(transactionId)) await close.soon(transactionId);
});

/** Ends the purchases of an account that goes and leaves no heir: it could still pay, and nobody would get the credits. */
export async function endPurchasesOf(userId: string): Promise<void> {
  for (const { _id } of await Transactions.find({ userId, status: 'PENDING' })) {
    if (await giveUp(_id)) await close.soon(_id);
  }
}

const active: readonly (DepositStatus | undefined)[] = ['PENDING', 'COMPLETE', 'FREE'];

removeTransaction.serve(async (call, transactionId, isRefund) => {
  await requireRole(call, ['root'], 403, 'removeTransaction - Unauthorized');
  const isPaid = !!(await Purchases.findOne(transactionId))?.paymentId;
  refuseUnless(!isRefund || isPaid, 302, 'Nothing was paid that could be given back');
  const before = await Transactions.update({ _id: transactionId, transactionType: 'deposit' }, deposit => {
    const { status, userId, amount } = deposit;
    if (!(isRefund ? status === 'COMPLETE' : active.includes(status))) return undefined;
    deposit.status = isRefund ? 'REFUNDING' : 'DELETED';
    if (!isRefund) endTaxCheck(deposit);
    return { status, userId, amount };
  });
  refuseUnless(!!before, 404, 'There is no such deposit any more');
  if (before.status === 'PENDING') return close.soon(transactionId);
  // The credits go at once, so that nobody plays on them meanwhile.
  await changeCredits(before.userId, -before.amount);
  if (isRefund) await refund.soon({ purchaseId: transactionId, once: randomId() });
});

const refund = job<{ purchaseId: string; once: string }>(
  'refund',
  async ({ purchaseId, once }) => {
    const { paymentId } = (await Purchases.findOne(purchaseId)) ?? {};
    if (paymentId) await endRefund(purchaseId, await refundPayment(paymentId, purchaseId, once));
  },
  { outside: 'payment service' },
);

/** Ends a refund: the money is on its way back, or else the customer has the credits again. */
async function endRefund(purchaseId: string, { id, state }: Refund): Promise<void> {
  if (state === 'pending') return;
  await outsidePartitions(() =>
    transaction(async () => {
      const { failedRefunds = [] } = (await Purchases.findOne(purchaseId)) ?? {};
      if (id && failedRefunds.includes(id)) return;
      const deposit = await Transactions.update({ _id: purchaseId, status: 'REFUNDING' }, draft => {
        draft.status = state === 'succeeded' ? 'REFUNDED' : 'COMPLETE';
        if (state === 'succeeded') endTaxCheck(draft);
        return { userId: draft.userId, amount: draft.amount, invoiceId: draft.invoiceId };
      });
      if (!deposit) return state === 'failed' && id ? tellOfReturn(purchaseId, id) : undefined;
      log('A refund has ended', { purchaseId, state });
      const known = state === 'failed' ? { failedRefunds: [...failedRefunds, id] } : { refundId: id };
      if (id) await Purchases.update(purchaseId, purchase => void Object.assign(purchase, known));
      if (state === 'failed') return changeCredits(deposit.userId, deposit.amount);
      if (deposit.invoiceId) await writeInvoice(purchaseId, true);
    }),
  );
}

/** Tells the operator once that the customer's bank has sent a refund back, days after it had succeeded. */
async function tellOfReturn(purchaseId: string, refundId: string): Promise<void> {
  const customer = await Purchases.update({ _id: purchaseId, refundId }, purchase => {
    delete purchase.refundId;
    return { ...purchase.customer };
  });
  if (!customer) return;
  log('The bank of a customer has sent a refund back', { purchaseId, refundId });
  const { name, firstName, lastName } = customer;
  const { totalCosts = 0 } = (await Transactions.findOne(purchaseId)) ?? {};
  await mailOperator({
    subject: `ACTION REQUIRED | A refund came back (${ownAddress()})`,
    html: [
      `The bank of ${escapeHtml(name || `${firstName} ${lastName}`)} has sent back a refund of €${totalCosts.toFixed(2)} (${escapeHtml(refundId)}).`,
      'The money is on your account at the payment provider again. The customer has neither the money nor the credits.',
      'Pay the customer in another way, or give the credits back.',
      `<p>${closing('en')}</p>`,
    ].join('<br><br>'),
  });
}
