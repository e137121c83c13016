import { collection } from '#platform/shared/collection.ts';
import type { Document } from '#platform/shared/documents.ts';
import type { PartitionedDocument } from '../partitions.ts';

/** A label by which a customer splits its statistics. */
export interface BillingTag extends PartitionedDocument {
  name: string;
}

export const BillingTags = collection<BillingTag>('BillingTags', { partitioned: true });

export type DepositStatus = 'PENDING' | 'COMPLETE' | 'CANCELED' | 'FREE' | 'REFUNDING' | 'REFUNDED' | 'DELETED';

/** Credits bought, granted or used. */
export interface Transaction extends PartitionedDocument {
  /** The account whose credits they are. */
  userId: string;
  transactionType: 'deposit' | 'usage' | 'idle';
  /** Seconds since the epoch. */
  created: number;
  amount: number;

  // Of a deposit:
  status?: DepositStatus;
  /** Euros. */
  totalCosts?: number;
  invoiceId?: string;
  creditInvoiceId?: string;
  /** The operator has to look at the tax details before the invoice is made. */
  taxCheck?: boolean;
  /** The tax details at which the operator has to look. */
  taxDetails?: { name: string; country: string; taxId: string; exemption: string };

  // Of the usage of one group, which has several records when many teams play in it:
  groupId?: string;
  groupName?: string;
  teamCount?: number;
  teams?: CountedTeam[];

  // Of a monthly charge:
  month?: string;
}

export interface CountedTeam {
  teamId: string;
  teamName: string;
  /** Seconds since the epoch. */
  created: number;
}

export const Transactions = collection<Transaction>('Transactions', {
  partitioned: true,
  indexes: ['userId', 'groupId', 'created'],
  inParts: ['teams'],
});

/** Stands where the records of every account are asked for. */
export const allAccounts = 'all';

/** The usage that a prepaid group pays for when it is made. */
export interface PrepaidTransaction extends Document {
  created: Date;
  groupId: string;
  groupName: string;
  userCount: number;
  /** The customer's partition: the group itself goes half a year after it was played. */
  partition?: string;
  /**
   * Whether the month's bill counts the group. Customers without a contract pay when teams play. Absent in older ones.
   */
  isBilledByMonth?: boolean;
}

export const PrepaidTransactions = collection<PrepaidTransaction>('PrepaidTransactions', {
  indexes: ['created', 'groupId'],
});
