import { collection } from '#platform/shared/collection.ts';
import type { PartitionedDocument } from '../partitions.ts';

/** The settings of one customer, found by its partition. */
export interface CustomerSettings extends PartitionedDocument {
  /** The partition. */
  group: string;
  public?: PublicCustomerSettings;
  private?: PrivateCustomerSettings;
}

/** What all users of the customer may see. */
export interface PublicCustomerSettings {
  companyName?: string;
  domains?: AppDomain[];
  available_languages?: string[];
  features?: string[];
  CREDITS_THRESHOLD?: number;
}

/** A white-label app of the customer. */
interface AppDomain {
  /** The origin of its web address. */
  domain?: string;
  /** The edition key. */
  app?: string;
  appName?: string;
  appStore?: string;
  companyName?: string;
  oneSignalAppId?: string;
}

/** For the server and the customer's admins. */
interface PrivateCustomerSettings {
  MAIL_TO?: string[];
  dataProcessingAgreement?: { acceptedTimestamp?: number; [detail: string]: unknown };
  emailSettings?: { POSTMARK_MAIL_FROM_EMAILS?: string[]; [detail: string]: unknown };
}

export const Settings = collection<CustomerSettings>('Settings', { partitioned: true, unique: ['group'] });
