import { lock } from '#platform/server/partitions-and-locks.ts';
import { serverNow } from '#platform/shared/clock.ts';
import type { Draft } from '#platform/shared/documents.ts';
import { hasRole, Users } from '#platform/shared/users.ts';
import { refuseUnless, requireRole } from '../access.ts';
import { type Transaction, Transactions } from './billing.ts';
import { invoiceName, invoicePdf } from './invoice-pdf.server.ts';
import { createInvoice, getInvoice, getInvoiceDetails, registerInvoiceDetails } from './purchase-operations.ts';
import { CustomerDetails, emptyDetails, Invoices, Purchases } from './purchases.ts';

getInvoiceDetails.serve(async call => {
  const user = await requireRole(call, ['root', 'admin'], 403, 'getInvoiceDetails - Unauthorized');
  const { _id, ...details } = (await CustomerDetails.findOne(user._id)) ?? { ...emptyDetails, _id: '' };
  return details;
});

registerInvoiceDetails.serve(async (call, { taxValid, ...given }) => {
  const { _id } = await requireRole(call, ['root', 'admin'], 403, 'registerInvoiceDetails - Unauthorized');
  const details = { ...given, ...(typeof taxValid === 'boolean' && { taxValid }) };
  await CustomerDetails.remove(_id);
  await CustomerDetails.insert({ _id, ...details });
});

Users.afterRemove(({ _id }) => CustomerDetails.remove(_id));

/** Writes the invoice of a paid purchase, or the credit note that takes it back, under the next number of the year. */
export async function writeInvoice(purchaseId: string, isCreditNote = false): Promise<void> {
  await lock('invoices');
  const created = new Date(serverNow());
  const year = created.getUTCFullYear();
  const [last] = await Invoices.find({ year }, { sort: { sequence: -1 }, limit: 1 });
  const invoiceId = await Invoices.insert({
    purchaseId,
    isCreditNote,
    created,
    year,
    sequence: (last?.sequence ?? 0) + 1,
  });
  await Transactions.update(purchaseId, deposit => {
    deposit[isCreditNote ? 'creditInvoiceId' : 'invoiceId'] = invoiceId;
  });
}

/** The operator needn't look at the tax details any more. */
export function endTaxCheck(deposit: Draft<Transaction>): void {
  delete deposit.taxCheck;
  delete deposit.taxDetails;
}

createInvoice.serve(async (call, transactionId) => {
  await requireRole(call, ['root'], 403, 'createInvoice - Unauthorized');
  const isWaiting = await Transactions.update({ _id: transactionId, status: 'COMPLETE', taxCheck: true }, deposit => {
    endTaxCheck(deposit);
    return true;
  });
  refuseUnless(!!isWaiting, 404, 'No deposit waits for this invoice');
  await writeInvoice(transactionId);
});

getInvoice.serve(async (call, invoiceId, isCreditNote) => {
  const user = await requireRole(call, ['root', 'admin'], 403, 'getInvoice - Unauthorized');
  const invoice = await Invoices.findOne({ _id: invoiceId, isCreditNote });
  const purchase = invoice && (await Purchases.findOne(invoice.purchaseId));
  const isOwn = purchase?.userId === user._id || hasRole(user, 'root');
  refuseUnless(!!purchase && isOwn, 404, 'There is no such invoice');
  const original = isCreditNote ? await Invoices.findOne({ purchaseId: purchase._id, isCreditNote: false }) : undefined;
  const data = await invoicePdf(invoice, purchase, original);
  return { data: Buffer.from(data).toString('base64'), name: invoiceName(invoice, purchase.language) };
});
