/*
 * Sets for each collection of accounts, settings and payments the shape by which its documents are
 * read. Shapes nest: a record names the shapes of its fields, and lists apply one shape to their
 * items. Fields that a shape doesn't name, such as the seller of a purchase, are not checked here.
 * The calls take effect when the module is loaded.
 */
import { date, listOf, milliseconds, number, record, type Shape, seconds, text } from '#platform/shared/shapes.ts';
import { type RoleMembership, type User, type UserProfile, Users } from '#platform/shared/users.ts';
import { type BillingTag, BillingTags, type CountedTeam, type Transaction, Transactions } from './billing.ts';
import type { LineItem } from './credit-packages.ts';
import { CustomerDetails, type Invoice, type InvoiceDetails, Invoices, type Purchase, Purchases } from './purchases.ts';
import { type CustomerSettings, Settings } from './settings.ts';
import type { Vat } from './tax.ts';

// How accounts, and what customers set and pay, are read.

/** A role that can't be read whole is none: without its scope it would count everywhere. */
const role: Shape<RoleMembership> = {
  // Null is read as an empty object, so it is turned down like other incomplete roles instead of
  // throwing.
  read(value) {
    const { role, scope } = (value ?? {}) as Partial<RoleMembership>;
    // The scope may be absent but not of another type: a role with scope 5 or null is dropped,
    // where ignoring the scope would widen the role.
    const isWhole = typeof role === 'string' && ['string', 'undefined'].includes(typeof scope);
    return isWhole ? (value as RoleMembership) : undefined;
  },
};

// Times differ in unit between fields and collections: an account is created in milliseconds but
// its password is dated in seconds, as transactions are. A new field needs the shape that fits how
// it is stored.
Users.readAs(
  record<User>(
    {},
    {
      username: text,
      emails: listOf(record<{ address: string; verified: boolean }>({ address: text })),
      group: text,
      roles: listOf(role),
      profile: record<UserProfile>({}),
      created: milliseconds,
      passwordLastUpdated: seconds,
      groupId: text,
      credits: number,
      createdBy: text,
      adminLanguage: text,
    },
  ),
);

/**
 * The parts are optional in the settings; their shapes need the type without undefined.
 */
type PublicPart = NonNullable<CustomerSettings['public']>;
type PrivatePart = NonNullable<CustomerSettings['private']>;
// Only the group stands among the first fields, as a customer may have stored either part alone.
// The agreement names no fields, so its details, such as the signer's name, come through
// unchecked.
Settings.readAs(
  record<CustomerSettings>(
    { group: text },
    {
      public: record<PublicPart>(
        {},
        {
          companyName: text,
          domains: listOf(
            record<NonNullable<PublicPart['domains']>[number]>(
              {},
              { domain: text, app: text, appName: text, appStore: text, companyName: text, oneSignalAppId: text },
            ),
          ),
          available_languages: listOf(text),
          features: listOf(text),
          CREDITS_THRESHOLD: number,
        },
      ),
      private: record<PrivatePart>(
        {},
        {
          MAIL_TO: listOf(text),
          dataProcessingAgreement: record<NonNullable<PrivatePart['dataProcessingAgreement']>>({}),
          emailSettings: record<{ POSTMARK_MAIL_FROM_EMAILS?: string[] }>(
            {},
            { POSTMARK_MAIL_FROM_EMAILS: listOf(text) },
          ),
        },
      ),
    },
  ),
);

BillingTags.readAs(record<BillingTag>({ name: text }));
// The cast on the transaction type only satisfies the compiler: the shape reads it as text and
// doesn't compare it with the known types.
Transactions.readAs(
  record<Transaction>(
    { userId: text, transactionType: text as Shape<Transaction['transactionType']>, created: seconds, amount: number },
    {
      totalCosts: number,
      invoiceId: text,
      creditInvoiceId: text,
      taxDetails: record<NonNullable<Transaction['taxDetails']>>({
        name: text,
        country: text,
        taxId: text,
        exemption: text,
      }),
      groupName: text,
      teamCount: number,
      teams: listOf(record<CountedTeam>({ teamId: text, teamName: text, created: seconds })),
      month: text,
    },
  ),
);

/**
 * Shared by the details an account keeps and the copy in a purchase, so a change here affects how
 * both are read. The state is optional and therefore given apart.
 */
const details = {
  name: text,
  firstName: text,
  lastName: text,
  line1: text,
  line2: text,
  postalCode: text,
  city: text,
  country: text,
  taxId: text,
};
CustomerDetails.readAs(record<InvoiceDetails & { _id: string }>(details, { state: text }));
// The time of payment stands among the optional fields, because a purchase is stored before it is
// paid.
Purchases.readAs(
  record<Purchase>(
    {
      items: listOf(record<LineItem>({ credits: number, price: number, amount: number })),
      customer: record<InvoiceDetails>(details, { state: text }),
      vat: record<Vat>({ percent: number }),
      language: text,
    },
    { paid: date },
  ),
);
Invoices.readAs(record<Invoice>({ purchaseId: text, created: date, year: number, sequence: number }));
