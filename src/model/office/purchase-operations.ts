import { z } from 'zod';
import { flag, id, orNothing, text, wholeNumber } from '#platform/shared/arguments.ts';
import { answers, serverOperation } from '#platform/shared/operation.ts';
import type { InvoiceDetails } from './purchases.ts';

const line = orNothing(text(0, 200)).transform(typed => typed ?? '');

/** The invoice details that the caller gave last, or an empty form. */
export const getInvoiceDetails = serverOperation('getInvoiceDetails', [], answers<InvoiceDetails>());

export const registerInvoiceDetails = serverOperation(
  'registerInvoiceDetails',
  [
    z.object({
      business: orNothing(flag).transform(isBusiness => !!isBusiness),
      name: line,
      firstName: line,
      lastName: line,
      line1: line,
      line2: line,
      postalCode: line,
      city: line,
      state: line,
      country: z.union([z.literal(''), z.string().regex(/^[A-Z]{2}$/)]),
      taxId: line,
      taxValid: orNothing(flag),
    }),
  ],
  answers<void>(),
);

/** Opens a checkout for credits, which leads back to the credits page. `url` is its own address. */
export const createSession = serverOperation(
  'createSession',
  [z.array(z.object({ credits: wholeNumber(1), price: z.number(), amount: wholeNumber(1, 1000) })).max(100), id],
  answers<{ id: string; url: string }>(),
);

/** The customer has left the checkout of this deposit. */
export const cancelTransaction = serverOperation('cancelTransaction', [id], answers<void>());

/** Takes a deposit back; with the flag the customer gets the money back too. */
export const removeTransaction = serverOperation('removeTransaction', [id, flag], answers<void>());

/** Makes the invoice of a deposit that waited for somebody to look at the tax. */
export const createInvoice = serverOperation('createInvoice', [id], answers<void>());

/** An invoice, or with the flag a credit note: the PDF document in Base64, and its name without an extension. */
export const getInvoice = serverOperation('getInvoice', [id, flag], answers<{ data: string; name: string }>());
