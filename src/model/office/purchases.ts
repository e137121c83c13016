import type { SellerSettings } from '#core/settings.ts';
import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { LineItem } from './credit-packages.ts';
import type { Vat } from './tax.ts';

/** Who buys credits, as it stands on the invoice. */
export interface InvoiceDetails {
  /** The customer is a company; otherwise a private person. */
  business?: boolean;
  /** The company's name. */
  name: string;
  firstName: string;
  lastName: string;
  line1: string;
  line2: string;
  postalCode: string;
  city: string;
  state?: string;
  /** ISO code. */
  country: string;
  taxId: string;
  /** The form has found the tax id to be one of the country. */
  taxValid?: boolean;
}

/** The invoice details of a customer who has given none. */
export const emptyDetails: InvoiceDetails = {
  business: true,
  name: '',
  firstName: '',
  lastName: '',
  line1: '',
  line2: '',
  postalCode: '',
  city: '',
  state: '',
  country: '',
  taxId: '',
  taxValid: false,
};

/** The invoice details of each account, under the account's id. */
export const CustomerDetails = collection<Document & InvoiceDetails>('InvoiceDetails');

/** What was agreed at a checkout, under the id of its deposit. Only the server sees it. */
export interface Purchase extends Document {
  userId: string;
  /** The provider's id of the checkout. */
  checkoutId: string;
  items: LineItem[];
  customer: InvoiceDetails;
  seller: SellerSettings;
  vat: Vat;
  language: string;
  /** When the provider told that the purchase was paid, and its id of the payment. */
  paid?: Date;
  paymentId?: string;
  /** The provider's id of the refund that has succeeded. It leaves when the customer's bank sends the money back. */
  refundId?: string;
  /** Refunds that have failed while the credits were away. The provider may tell of them again, also during a later one. */
  failedRefunds?: string[];
}

export const Purchases = collection<Purchase>('Purchases');

export interface Invoice extends Document {
  purchaseId: string;
  /** The document gives back the whole purchase. */
  isCreditNote: boolean;
  created: Date;
  year: number;
  /** The number of the document in its year: invoices and credit notes have no gap. */
  sequence: number;
}

export const Invoices = collection<Invoice>('Invoices', { unique: ['year,sequence'], indexes: ['purchaseId'] });

const needed = ['firstName', 'lastName', 'line1', 'postalCode', 'city', 'country'] as const;

/** The fields that an invoice still needs to know of its customer. */
export const missingDetails = (details: InvoiceDetails): (keyof InvoiceDetails)[] =>
  [...needed, ...(details.business ? (['name', 'taxId'] as const) : [])].filter(name => !details[name]);

/** Whether an invoice can be written to this customer. */
export const isComplete = (details: InvoiceDetails): boolean =>
  !missingDetails(details).length && !(details.business && details.taxValid === false);
