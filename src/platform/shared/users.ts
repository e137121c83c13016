import { collection } from './collection.ts';
import type { Document } from './documents.ts';

export interface RoleMembership {
  role: string;
  /** Absent: for the whole system. */
  scope?: string;
}

/** What a person or customer chose for the account. Other layers add their fields. */
export interface UserProfile {
  [field: string]: unknown;
}

/** An account. Passwords and tokens stand elsewhere and never leave the server. Other layers add their fields. */
export interface User extends Document {
  username?: string;
  emails?: { address: string; verified: boolean }[];
  /** The partition, one customer's data space, to which the account belongs. */
  group?: string;
  roles?: RoleMembership[];
  profile?: UserProfile;
  created?: number;
  /** When its owner last chose a password, in seconds since the epoch. */
  passwordLastUpdated?: number;
}

/** Names and addresses are compared without regard to case; phones like to add a blank. */
export const plainName = (name: string): string => name.trim().normalize('NFC').toLowerCase();

export const Users = collection<User>('users', { indexes: ['group', 'username', 'createdBy'] });

/** What signed-in people see of their own accounts. Other layers add their fields. */
export const ownAccountFields: (keyof User)[] = [
  'username',
  'emails',
  'group',
  'roles',
  'profile',
  'created',
  'passwordLastUpdated',
];

type Holder = Pick<User, 'roles'> | null | undefined;

/** Holds one of the roles for the whole system. */
export const hasRole = (user: Holder, ...roles: string[]): boolean =>
  user?.roles?.some(held => held.scope === undefined && roles.includes(held.role)) ?? false;

/** Holds the role for this scope or for the whole system. */
export const hasRoleFor = (user: Holder, role: string, scope: string | null | undefined): boolean =>
  user?.roles?.some(held => held.role === role && (held.scope === undefined || held.scope === scope)) ?? false;

/** Holds the role for the whole system or for any scope. */
export const hasRoleAnywhere = (user: Holder, role: string): boolean =>
  user?.roles?.some(held => held.role === role) ?? false;
